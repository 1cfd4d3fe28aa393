import type { IncomingMessage, Server } from 'node:http'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { asJsonObject } from '@/core/json'
import type { Person } from '../world/records'
import { Refusal } from './answers'
import { findObjection, readTarget } from './gate'
import type { SocketCall, SocketRoute } from './routes'

type Headers = Record<string, string | undefined>

/**
 * Sockets in browsers can't send headers, only names of subprotocols. After this first one, each name contains a
 * header: "h." + its name + "." + its value in base64url.
 */
export const HEADER_PROTOCOL = 'headers.v1'

export function readSocketHeaders(request: IncomingMessage): Headers {
  const headers = { ...request.headers } as Headers
  const [first, ...rest] = (headers['sec-websocket-protocol'] ?? '').split(/,\s*/)
  if (first !== HEADER_PROTOCOL) return headers
  for (const protocol of rest) {
    const [, name = '', value = ''] = protocol.split('.')
    headers[name.toLowerCase()] = Buffer.from(value, 'base64url').toString()
  }
  return headers
}

/** Larger than any message of the app, which sends sound in pieces of some kilobytes. */
export const LONGEST_MESSAGE = 4 * 2 ** 20

/** Makes sure that an error while handling a message only ends this connection, not the server. */
function shelter(socket: WebSocket): WebSocket {
  const on = socket.on.bind(socket)
  const listen = (event: string, listener: (...inputs: unknown[]) => void) =>
    on(event as 'message', (...inputs: unknown[]) => {
      try {
        listener.apply(socket, inputs)
      } catch (error) {
        console.error(error)
        socket.terminate()
      }
    })
  socket.on('error', () => socket.terminate())
  return Object.assign(socket, { on: listen as typeof socket.on })
}

export const refuseSocket = (stream: Duplex, status: number) =>
  void stream.end(`HTTP/1.1 ${status} Refused\r\nConnection: close\r\n\r\n`)

/** Accepts sockets: "/ws" for notices, and those that features declare. */
export function openSockets(
  server: Server,
  routes: readonly SocketRoute[],
  admit: (request: IncomingMessage, headers: Headers) => Person,
  hosts?: readonly string[],
) {
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: LONGEST_MESSAGE,
    handleProtocols: (offered) => (offered.has(HEADER_PROTOCOL) ? HEADER_PROTOCOL : false),
  })
  const listeners = new Map<WebSocket, string>()

  const listenToNotices = (socket: WebSocket, { user }: SocketCall) => {
    if (user) listeners.set(socket, user.id)
    socket.on('close', () => listeners.delete(socket))
    socket.on('message', (message) => {
      let note: unknown
      try {
        note = JSON.parse(String(message))
      } catch {
        // the real service ignores invalid messages, too
      }
      if (asJsonObject(note)?.type === 'ping') socket.send('{"type":"pong"}')
    })
  }
  const all = [{ path: '/ws', isPlain: false, open: listenToNotices }, ...routes]

  server.on('upgrade', (request: IncomingMessage, stream, head) => {
    // clients may disconnect at any time, and an unhandled error would end the server
    stream.on('error', () => {})
    try {
      const objection = findObjection(request, hosts)
      if (objection) return refuseSocket(stream, objection)
      const { pathname, searchParams: query } = readTarget(request.url) as URL
      const found = all.flatMap((route) => {
        const params = matchPath(route.path, pathname)
        return params ? [{ ...route, params }] : []
      })[0]
      if (!found) return refuseSocket(stream, 404)
      const user = found.isPlain ? undefined : admit(request, readSocketHeaders(request))
      sockets.handleUpgrade(request, stream, head, (socket) =>
        found.open(shelter(socket), { user: user as Person, query, params: found.params }),
      )
    } catch (error) {
      if (!(error instanceof Refusal)) console.error(error)
      refuseSocket(stream, error instanceof Refusal ? (error.options.status ?? 400) : 500)
    }
  })

  return {
    push(to: string, notice: unknown): number {
      const text = typeof notice === 'string' ? notice : JSON.stringify(notice)
      const takers = [...listeners].filter(([, userId]) => to === 'all' || to === userId)
      for (const [socket] of takers) socket.send(text)
      return takers.length
    },
    drop() {
      for (const socket of sockets.clients) socket.terminate()
    },
  }
}

/** The named parts of a path; undefined if it doesn't match the pattern. */
function matchPath(pattern: string, path: string): Record<string, string> | undefined {
  const [wanted, given] = [pattern.split('/'), path.split('/')]
  if (wanted.length !== given.length) return undefined
  const params: Record<string, string> = {}
  for (const [index, part] of wanted.entries()) {
    const value = given[index] ?? ''
    if (part.startsWith(':') && value) params[part.slice(1)] = decodeURIComponent(value)
    else if (part !== value) return undefined
  }
  return params
}
