import { readFile } from 'node:fs/promises'
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response'
import type { ViteDevServer } from 'vite'
import { htmlPage, isPageRequest, type Pages } from './pages'

/** Serves the app from its sources, for development. */
export function sourcePages(vite: ViteDevServer): Pages {
  return async ({ env, req }, settings) => {
    if (isPageRequest({ path: req.path, header: (name) => req.header(name) }))
      return htmlPage(await vite.transformIndexHtml(req.path, await readFile('index.html', 'utf8')), settings, {
        // the development server adds inline scripts, and announces changes on another port
        'script-src': "'self' 'unsafe-inline'",
        'connect-src': '* data: blob:',
      })
    // requests by `fetch` are for the API, everything else that a page loads is a source file
    if (req.header('sec-fetch-dest') === 'empty') return undefined
    return new Promise((done) => {
      env.outgoing.once('finish', () => done(RESPONSE_ALREADY_SENT))
      vite.middlewares(env.incoming, env.outgoing, () => done(undefined))
    })
  }
}
