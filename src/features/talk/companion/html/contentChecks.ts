import { settings } from '@/core/settings'
import type { FrameMode } from '@/shared/frames'

const matchesAny = (text: string, patterns: readonly RegExp[]) => patterns.some((pattern) => pattern.test(text))

const ACTIVE = [
  /<script\b/i,
  /<(?:iframe|object|embed)\b/i,
  /\son\w+\s*=/i,
  /(?:href|src|action)\s*=\s*(?:["']\s*)?javascript:/i,
]

/** Whether the HTML contains scripts, event handlers or embedded pages. */
export const hasActiveContent = (html: string): boolean => html.includes('<') && matchesAny(html, ACTIVE)

const ANIMATED = [
  /@(?:-webkit-)?keyframes\b/i,
  /(?:^|[\s;{"'])(?:-webkit-)?animation(?:-name)?\s*:/i,
  /<(?:marquee|video)\b/i,
  /\.(?:gif|apng)(?=[?"')\s])/i,
]

/** Whether something moves in the page, so that a picture can't replace it. */
export const hasAnimatedContent = (html: string): boolean => matchesAny(html, ANIMATED)

const REMOTE = /(?:src|href|url)\s*[=(]\s*(?:["']\s*)?(https?:\/\/[^"')\s>]+)/gi

/** Allows only the app's own hosts, over HTTPS. The app's own origin may also be without TLS, as in development. */
function isAllowedAddress(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, host, origin } = new URL(address)
  const own = new URL(settings.apiBaseUrl)
  return origin === own.origin || (protocol === 'https:' && [own.host, ...settings.mediaHosts].includes(host))
}

/** Whether the HTML loads something from the network, but only from the app's own hosts. */
export function usesOnlyAllowedRemoteHosts(html: string): boolean {
  const addresses = [...html.matchAll(REMOTE)]
  return addresses.length > 0 && addresses.every(([, address = '']) => isAllowedAddress(address))
}

/**
 * Chooses what the frame may load and run. Pages with scripts can't be updated, so a reply that is still being written
 * is shown without them.
 */
export function chooseFrameMode(html: string, scriptsAllowed: boolean, introMode: boolean, growing = false): FrameMode {
  if (scriptsAllowed && !growing && hasActiveContent(html)) return 'scripts'
  if (scriptsAllowed || introMode) return 'open'
  return usesOnlyAllowedRemoteHosts(html) ? 'hosts' : 'closed'
}

/** Whether a picture can replace the page: nothing moves or runs in it, and it loads nothing from other sites. */
export const isStillContent = (html: string, mode: FrameMode): boolean =>
  mode !== 'scripts' && !hasAnimatedContent(html) && (mode === 'closed' || !/[=("'\s](?:https?:)?\/\/\w/i.test(html))

/**
 * More tags would block a phone for seconds. The frame doesn't prevent this, because phones run it on the app's thread.
 */
const MOST_TAGS = 12_000
const MOST_LENGTH = 3_000_000

export function isTooLarge(html: string): boolean {
  if (html.length > MOST_LENGTH) return true
  let tags = 0
  for (let at = html.indexOf('<'); at >= 0 && tags <= MOST_TAGS; at = html.indexOf('<', at + 1)) tags++
  return tags > MOST_TAGS
}
