import type { IncomingMessage, Server } from 'node:http'
import { type WebSocket, WebSocketServer } from 'ws'
import { asJsonObject } from '@/core/json'
import { Refusal } from './answers'
import type { SocketCall } from './routes'
import type { Person } from './world/records'

type Headers = Record<string, string | undefined>

/**
 * A browser's socket can send no headers of its own, only names of subprotocols. Behind the first of them each one
 * carries a header: "h." + its name + "." + its value in base64url.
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

/** Takes the sockets of the server: "/ws" for notices, the others as features declared them. */
export function openSockets(
  server: Server,
  routes: Map<string, (socket: WebSocket, call: SocketCall) => void>,
  admit: (request: IncomingMessage, headers: Headers) => Person,
) {
  const sockets = new WebSocketServer({
    noServer: true,
    handleProtocols: (offered) => (offered.has(HEADER_PROTOCOL) ? HEADER_PROTOCOL : false),
  })
  const listeners = new Map<WebSocket, string>()

  const listen = (socket: WebSocket, userId: string) => {
    listeners.set(socket, userId)
    socket.on('close', () => listeners.delete(socket))
    socket.on('message', (message) => {
      try {
        if (asJsonObject(JSON.parse(String(message)))?.type === 'ping') socket.send('{"type":"pong"}')
      } catch {
        // the real service is silent about texts that it doesn't know, too
      }
    })
  }

  server.on('upgrade', (request: IncomingMessage, stream, head) => {
    // phones hang up at any moment; unheard, that error would end the server
    stream.on('error', () => {})
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://localhost')
    const open = routes.get(pathname)
    try {
      if (pathname !== '/ws' && !open) throw new Refusal(404, 'no such socket', { status: 404 })
      const user = admit(request, readSocketHeaders(request))
      sockets.handleUpgrade(request, stream, head, (socket) =>
        open ? open(socket, { user, query: searchParams }) : listen(socket, user.id),
      )
    } catch (error) {
      const status = error instanceof Refusal ? (error.options.status ?? 400) : 500
      stream.end(`HTTP/1.1 ${status} Refused\r\nConnection: close\r\n\r\n`)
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
