import type { IncomingMessage, Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type HttpBindings, serve } from '@hono/node-server'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { WebSocket, WebSocketServer } from 'ws'
import type { PageSettings } from '../server'
import { framePage } from './frames'
import { FILE_LIMIT, findObjection, gate, limitBody, readTarget } from './gate'
import { builtPages, type Pages } from './pages'
import { HEADER_PROTOCOL, LONGEST_MESSAGE, readSocketHeaders, refuseSocket } from './sockets'

export interface ForwardOptions {
  /** Address of the real service. */
  to: string
  port?: number
  host?: string
  /** Further host names that clients may use. */
  hostNames?: string[]
  pages?: Pages
  signingKey?: string
  signingKeyId?: string
  mediaHosts?: string[]
  appIds?: Partial<PageSettings>
}

/** Headers of this connection, which must not be forwarded. Bodies have already been decompressed here. */
const OWN_HEADERS =
  /^(host|connection|keep-alive|transfer-encoding|content-length|content-encoding|accept-encoding|upgrade|origin|referer|cookie|te|trailer|expect|sec-.*|proxy-.*)$/i

/** Headers with which a client could pretend to have another address. */
const FORWARDING_HEADERS =
  /^(forwarded|via|x-forwarded.*|x-real-ip|x-client-ip|x-cluster-client-ip|x-original-.*|x-rewrite-.*|true-client-ip|cf-.*)$/i

const without = (headers: Iterable<[string, string]>) =>
  [...headers].filter(([name]) => !OWN_HEADERS.test(name) && !FORWARDING_HEADERS.test(name))

/** Tells the service whose request this is, because its limits may count by address. */
const addressOf = ({ socket }: IncomingMessage) => ({ 'x-forwarded-for': socket.remoteAddress ?? '' })

/** Serves the app and forwards its requests to a real service, so that the browser sees a single origin. */
export async function forwardService(options: ForwardOptions): Promise<{ url: string; stop: () => Promise<void> }> {
  const target = new URL(options.to)
  const pages = options.pages ?? builtPages('dist/app')
  const pathOfBase = target.pathname.replace(/\/$/, '')
  /** Whether a path is below a base, even if the service decodes "%2F" as a slash. */
  const isBelow = (base: string, path: string) =>
    path.startsWith(`${base}/`) && !decodeURIComponent(path).split(/[/\\]/).includes('..')
  /** The sockets for notices and live rooms are at the root, whatever the base path. */
  const isSocketPath = (path: string) => path === '/ws' || isBelow('/ws', path) || isBelow(pathOfBase, path)
  const settingsFor = (origin: string): PageSettings => ({
    ...options.appIds,
    // the path must not change, because it is signed
    apiBaseUrl: pathOfBase && origin + pathOfBase,
    signingKey: options.signingKey ?? '',
    signingKeyId: options.signingKeyId ?? '',
    mediaHosts: options.mediaHosts ?? [],
  })

  const app = new Hono<{ Bindings: HttpBindings }>()
  app.use(gate(options.hostNames))
  app.get('/frames/:mode', ({ req }) => framePage(req.param('mode'), options.mediaHosts ?? []))
  app.get('*', async (context, next) => (await pages(context, settingsFor(new URL(context.req.url).origin))) ?? next())
  // `fetch` has decompressed the answers, so they are compressed again
  app.all('*', compress(), async ({ env, req, text }) => {
    // checked as the service will see it, with "." and ".." resolved
    if (!isBelow(pathOfBase, readTarget(env.incoming.url)?.pathname ?? '')) return text('no path of the service', 404)
    if (Number(req.header('content-length')) > FILE_LIMIT) return text('too large', 413)
    const hasBody = req.method !== 'GET' && req.method !== 'HEAD' && req.raw.body
    try {
      const answer = await fetch(target.origin + env.incoming.url, {
        method: req.method,
        headers: { ...Object.fromEntries(without(req.raw.headers)), ...addressOf(env.incoming) },
        body: hasBody ? limitBody(hasBody, FILE_LIMIT) : undefined,
        redirect: 'manual',
        signal: req.raw.signal,
        duplex: 'half',
      } as RequestInit)
      const headers = new Headers(without(answer.headers))
      // the service also has files of users: opened as a page, they must not run as a part of the app
      headers.append('content-security-policy', 'sandbox')
      return new Response(answer.body, { status: answer.status, headers })
    } catch {
      // breaks the connection, so that the app treats this as a lost network and not as an answer
      env.incoming.socket.destroy()
      return new Response(null, { status: 502 })
    }
  })

  const server = await new Promise<Server>((ready, fail) => {
    const { port = 0, host = '127.0.0.1' } = options
    const started = serve({ fetch: app.fetch, port, hostname: host }, () => ready(started as Server))
    started.once('error', fail)
  })

  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: LONGEST_MESSAGE,
    autoPong: false,
    handleProtocols: (offered) => (offered.has(HEADER_PROTOCOL) ? HEADER_PROTOCOL : false),
  })
  const openFar = (request: IncomingMessage) => {
    const sent = Object.entries(readSocketHeaders(request)).filter(
      ([name]) => name === 'authorization' || (name.startsWith('x-') && !FORWARDING_HEADERS.test(name)),
    )
    const headers = { ...Object.fromEntries(sent), ...addressOf(request) }
    const address = target.origin.replace(/^http/, 'ws') + request.url
    return new WebSocket(address, { headers, maxPayload: LONGEST_MESSAGE, autoPong: false })
  }
  server.on('upgrade', (request: IncomingMessage, stream, head) => {
    // clients may disconnect at any time, and an unhandled error would end the server
    stream.on('error', () => {})
    const objection = findObjection(request, options.hostNames)
    if (objection) return refuseSocket(stream, objection)
    if (!isSocketPath(readTarget(request.url)?.pathname ?? '')) return refuseSocket(stream, 404)
    let far: WebSocket
    try {
      far = openFar(request)
    } catch {
      // a header contains invalid characters
      return refuseSocket(stream, 400)
    }
    let isJoined = false
    // closes the other connection if the client disconnects before both are joined
    stream.on('close', () => !isJoined && far.terminate())
    far.on('unexpected-response', (_, answer) => refuseSocket(stream, answer.statusCode ?? 502))
    far.on('error', () => !isJoined && stream.writable && refuseSocket(stream, 502))
    far.on('open', () => {
      sockets.handleUpgrade(request, stream, head, (near) => {
        isJoined = true
        join(near, far)
      })
    })
  })

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async stop() {
      for (const socket of sockets.clients) socket.terminate()
      await new Promise((done) => {
        server.close(done)
        server.closeAllConnections()
      })
    },
  }
}

/** Connects two sockets: messages, pings and the end of one are passed to the other. */
function join(near: WebSocket, far: WebSocket) {
  for (const [from, to] of [
    [near, far],
    [far, near],
  ] as const) {
    from.on('message', (message, isBinary) => to.send(message, { binary: isBinary }))
    from.on('ping', (data) => to.ping(data))
    from.on('pong', (data) => to.pong(data))
    from.on('close', (code, reason) => to.close(code >= 3000 || code === 1000 ? code : 1000, reason))
    from.on('error', () => to.terminate())
  }
}
