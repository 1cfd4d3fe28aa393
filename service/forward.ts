import type { IncomingMessage, Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type HttpBindings, serve } from '@hono/node-server'
import { Hono } from 'hono'
import { WebSocket, WebSocketServer } from 'ws'
import { framePage } from './frames'
import { builtPages, type Pages } from './pages'
import type { PageSettings } from './server'
import { HEADER_PROTOCOL, readSocketHeaders } from './sockets'

export interface ForwardOptions {
  /** Address of the real service. */
  to: string
  port?: number
  host?: string
  pages?: Pages
  signingKey?: string
  signingKeyId?: string
  mediaHosts?: string[]
  appIds?: Partial<PageSettings>
}

/** Headers that speak about this connection, not about the request; bodies arrive here already unpacked. */
const OWN_HEADERS =
  /^(host|connection|keep-alive|transfer-encoding|content-length|content-encoding|accept-encoding|upgrade|origin|referer|cookie|sec-.*)$/i

const without = (headers: Iterable<[string, string]>) => [...headers].filter(([name]) => !OWN_HEADERS.test(name))

/** Serves the app and hands its requests on to a real service, so that both have one origin in the browser. */
export async function forwardService(options: ForwardOptions): Promise<{ url: string; stop: () => Promise<void> }> {
  const target = new URL(options.to)
  const pages = options.pages ?? builtPages('dist/app')
  const pathOfBase = target.pathname.replace(/\/$/, '')
  const settingsFor = (origin: string): PageSettings => ({
    ...options.appIds,
    // the path stays as it is, because the signature covers it
    apiBaseUrl: pathOfBase && origin + pathOfBase,
    signingKey: options.signingKey ?? '',
    signingKeyId: options.signingKeyId ?? '',
    mediaHosts: options.mediaHosts ?? [],
  })

  const app = new Hono<{ Bindings: HttpBindings }>()
  app.get('/frames/:mode', ({ req }) => framePage(req.param('mode'), options.mediaHosts ?? []))
  app.get('*', async (context, next) => (await pages(context, settingsFor(new URL(context.req.url).origin))) ?? next())
  app.all('*', async ({ env, req }) => {
    const hasBody = req.method !== 'GET' && req.method !== 'HEAD'
    try {
      const answer = await fetch(target.origin + env.incoming.url, {
        method: req.method,
        headers: without(req.raw.headers),
        body: hasBody ? req.raw.body : undefined,
        redirect: 'manual',
        signal: req.raw.signal,
        duplex: 'half',
      } as RequestInit)
      const headers = new Headers(without(answer.headers))
      // people's files lie there too: one that is opened as a page must not run as if it were the app
      headers.append('content-security-policy', 'sandbox')
      return new Response(answer.body, { status: answer.status, headers })
    } catch {
      // to the app this is a lost network, not an answer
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
    handleProtocols: (offered) => (offered.has(HEADER_PROTOCOL) ? HEADER_PROTOCOL : false),
  })
  server.on('upgrade', (request: IncomingMessage, stream, head) => {
    const given = readSocketHeaders(request)
    const headers = Object.fromEntries(
      Object.entries(given).filter(([name]) => name === 'authorization' || name.startsWith('x-')),
    )
    const far = new WebSocket(target.origin.replace(/^http/, 'ws') + request.url, { headers })
    // phones hang up at any moment; unheard, that error would end the server
    stream.on('error', () => {})
    stream.on('close', () => far.readyState === far.CONNECTING && far.terminate())
    const refuse = (status: number) => stream.end(`HTTP/1.1 ${status} Refused\r\nConnection: close\r\n\r\n`)
    far.on('unexpected-response', (_, answer) => refuse(answer.statusCode ?? 502))
    far.on('error', () => stream.writable && refuse(502))
    far.on('open', () =>
      sockets.handleUpgrade(request, stream, head, (near) => {
        for (const [from, to] of [
          [near, far],
          [far, near],
        ] as const) {
          from.on('message', (message, isBinary) => to.send(message, { binary: isBinary }))
          from.on('close', (code, reason) => to.close(code >= 3000 || code === 1000 ? code : 1000, reason))
          from.on('error', () => to.terminate())
        }
      }),
    )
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
