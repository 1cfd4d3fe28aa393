import { readFile } from 'node:fs/promises'
import { extname, join, normalize, sep } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'
import type { PageSettings } from '../server'
import { FRAME_VERSION } from './frames'

/** Answers requests for the app's own files. Undefined for all others, which are requests to the API. */
export type Pages = (
  context: Context<{ Bindings: HttpBindings }>,
  settings: PageSettings,
) => Promise<Response | undefined>

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.mp4': 'video/mp4',
  '.txt': 'text/plain; charset=utf-8',
}
const COMPRESSIBLE = /\.(html|js|css|json|webmanifest|svg|txt)$/

const compress = {
  br: (content: Buffer) =>
    promisify(brotliCompress)(content, { params: { [constants.BROTLI_PARAM_SIZE_HINT]: content.length } }),
  gzip: (content: Buffer) => promisify(gzip)(content, { level: 9 }),
}

/** The build doesn't change while the server runs, so each file is read and compressed only once. */
const kept = new Map<string, Promise<Buffer | undefined>>()
function readOnce(key: string, make: () => Promise<Buffer | undefined>) {
  const known = kept.get(key) ?? make()
  kept.set(key, known)
  // forgets missing files, because clients could ask for any number of them
  known.then((content) => content || kept.delete(key))
  return known
}

/** Serves the built app from this folder. */
export function builtPages(folder: string): Pages {
  const read = (name: string) => {
    const path = join(folder, name)
    return readOnce(path, () => readFile(path).catch(() => undefined))
  }

  const findFile = async (path: string, accepts: string): Promise<Response | undefined> => {
    const name = normalize(decodeURIComponent(path)).replace(/^[/\\]+/, '')
    if (name === 'index.html' || name.split(sep).includes('..') || !TYPES[extname(name)]) return undefined
    const content = await read(name)
    // an open page may ask for code of the build before this one, which the service doesn't have either
    if (!content) return /^assets\/.*\.(js|css)$/.test(name) ? new Response(null, { status: 404 }) : undefined
    const headers = new Headers({
      'content-type': TYPES[extname(name)] ?? '',
      // names under assets/ hold a hash of the content
      'cache-control': name.startsWith('assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
      vary: 'accept-encoding',
      'x-content-type-options': 'nosniff',
    })
    const encoding = (['br', 'gzip'] as const).find((one) => accepts.includes(one))
    if (!encoding || !COMPRESSIBLE.test(name)) return new Response(new Uint8Array(content), { headers })
    headers.set('content-encoding', encoding)
    const small = await readOnce(`${join(folder, name)} ${encoding}`, () => compress[encoding](content))
    return new Response(new Uint8Array(small ?? content), { headers })
  }

  return async ({ req }, settings) => {
    const file = await findFile(req.path, req.header('accept-encoding') ?? '')
    if (file || !isPageRequest({ path: req.path, header: (name) => req.header(name) })) return file
    const html = await readFile(join(folder, 'index.html'), 'utf8').catch(() => undefined)
    return html ? htmlPage(html, settings) : new Response('The app is not built yet: npm run build', { status: 503 })
  }
}

/**
 * Only the app's own scripts may run, and only its own frames may open. HTML of other people is inside these, with
 * separate policies (`service/http/frames`). Other sites can't show the app in a frame, which protects against
 * clickjacking.
 */
const APP_POLICY = {
  'default-src': "'self'",
  'script-src': "'self'",
  'style-src': "'self' 'unsafe-inline'",
  'font-src': "'self' data:",
  // pictures of users are on many hosts
  'img-src': '* data: blob:',
  'media-src': '* data: blob:',
  // calls use other servers
  'connect-src': "'self' https: wss: data: blob:",
  'frame-src': "'self'",
  'object-src': "'none'",
  'base-uri': "'self'",
  'form-action': "'none'",
  'frame-ancestors': "'none'",
}

const writePolicy = (policy: Record<string, string>) =>
  Object.entries(policy)
    .map(([name, sources]) => `${name} ${sources}`)
    .join('; ')

/**
 * Writes the settings into the page. "<" is escaped, so that no value can end the element. `policy` changes the app's
 * content policy for the development server.
 */
export function htmlPage(html: string, settings: PageSettings, policy: Partial<typeof APP_POLICY> = {}): Response {
  const text = JSON.stringify({ ...settings, frameVersion: FRAME_VERSION }).replaceAll('<', '\\u003c')
  const tag = `<script type="application/json" id="settings">${text}</script>`
  return new Response(
    html.replace('</head>', () => `${tag}</head>`),
    {
      headers: {
        'content-type': 'text/html; charset=utf-8',
        'cache-control': 'no-cache',
        'x-content-type-options': 'nosniff',
        'content-security-policy': writePolicy({ ...APP_POLICY, ...policy }),
      },
    },
  )
}

/**
 * Whether the browser opens this address as a page: the API's paths also begin at the root. The app itself requests "/"
 * to check for a new version.
 */
export function isPageRequest({ path, header }: { path: string; header(name: string): string | undefined }): boolean {
  const mode = header('sec-fetch-mode')
  return path === '/' || (mode ? mode === 'navigate' : (header('accept') ?? '').includes('text/html'))
}
