import { createHash } from 'node:crypto'
import type { FrameMode } from '@/shared/frames'
import { showAuthorPage } from './showAuthorPage'
import { visitPage } from './visitPage'

const hashOf = (text: string) => createHash('sha256').update(text).digest('base64')

/**
 * The base address makes sure that relative addresses in an author's HTML don't lead to the app's own server. Only the
 * first base element of a page counts.
 */
const shell = (style: string, body: string, script: string) =>
  `<!DOCTYPE html><html><head><meta charset="utf-8"><base href="about:blank"><title>活动</title>${style}</head><body>${body}<script>${script}</script></body></html>`

/** "</script" inside of the code would end the script element. */
const asScript = (run: () => void) => `(${run})()`.replaceAll('</script', '<\\/script')
const AUTHOR_SCRIPT = asScript(showAuthorPage)
const VISIT = asScript(visitPage)
/** For `!important` rules the first layer wins, so authors can't override this. */
const CALM =
  '<style>@layer calm{[data-calm] *,[data-calm] ::before,[data-calm] ::after{filter:none!important;backdrop-filter:none!important;box-shadow:none!important;text-shadow:none!important;columns:auto!important}}</style>'
const AUTHOR_STYLES = '<style id="__ci_fixed"></style><style id="__ci_author"></style>'
const AUTHOR_PAGE = shell(CALM + AUTHOR_STYLES, '<div id="__ci_root"></div>', AUTHOR_SCRIPT)
const VISIT_STYLE = '<style>html,body,iframe{display:block;margin:0;border:0;width:100%;height:100%}</style>'

const PAGES: Record<FrameMode, string> = {
  closed: AUTHOR_PAGE,
  hosts: AUTHOR_PAGE,
  open: AUTHOR_PAGE,
  scripts: AUTHOR_PAGE.replace('<html>', '<html data-runs="1">'),
  web: shell(VISIT_STYLE, '', VISIT).replace('<base href="about:blank">', ''),
}

/**
 * The content policy of a frame. The app's own script is allowed by its hash. A nonce wouldn't work, because the page
 * is the same for everybody. The policy protects the app even if HTML wasn't cleaned properly before.
 */
function policyOf(mode: FrameMode, mediaHosts: readonly string[]): string {
  const common = "form-action 'none'; object-src 'none'; frame-ancestors 'self'"
  // No rule for frames: links to other apps ("weixin://") would break it, and the browser would then empty the page.
  // Without the rule, the frame's sandbox stops them.
  if (mode === 'web')
    return `script-src 'sha256-${hashOf(VISIT)}'; style-src 'unsafe-inline'; connect-src https: http:; img-src 'none'; font-src 'none'; media-src 'none'; ${common}`
  const from = {
    closed: '',
    hosts: ["'self'", ...mediaHosts.map((host) => `https://${host}`)].join(' '),
    open: '* blob:',
    scripts: '* blob:',
  }[mode]
  const running =
    mode === 'scripts'
      ? "script-src * data: blob: 'unsafe-inline' 'unsafe-eval'; connect-src * data: blob:; worker-src blob:"
      : `script-src 'sha256-${hashOf(AUTHOR_SCRIPT)}'`
  const loading = ['img-src', 'font-src', 'media-src'].map((kind) => `${kind} data: ${from}`.trim())
  return [
    "default-src 'none'",
    running,
    `style-src 'unsafe-inline' ${from}`.trim(),
    ...loading,
    common,
    'sandbox allow-scripts',
  ].join('; ')
}

const texts = Object.entries(PAGES).map(([mode, page]) => page + policyOf(mode as FrameMode, []))
/**
 * A part of the pages' address, because browsers cache them with their policies, and a new version of the app must not
 * get old pages.
 */
export const FRAME_VERSION = hashOf(texts.join()).replace(/\W/g, '').slice(0, 12)

/** The page for a frame of the app. It is the same for all texts of a mode. */
export function framePage(mode: string, mediaHosts: readonly string[]): Response {
  const page = Object.hasOwn(PAGES, mode) ? (mode as FrameMode) : undefined
  if (!page) return new Response(null, { status: 404 })
  return new Response(PAGES[page], {
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'cache-control': 'public, max-age=31536000, immutable',
      'content-security-policy': policyOf(page, mediaHosts),
      'x-content-type-options': 'nosniff',
    },
  })
}
