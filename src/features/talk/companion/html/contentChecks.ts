import { settings } from '@/core/settings'
import type { FrameMode } from '@/shared/frames'

const matchesAny = (text: string, patterns: readonly RegExp[]) => patterns.some((pattern) => pattern.test(text))

const ACTIVE = [
  /<script\b/i,
  /<(?:iframe|object|embed)\b/i,
  /\son\w+\s*=/i,
  /(?:href|src|action)\s*=\s*(?:["']\s*)?javascript:/i,
]

/** Whether it would run something, if it may. */
export const hasActiveContent = (html: string): boolean => html.includes('<') && matchesAny(html, ACTIVE)

const ANIMATED = [
  /@(?:-webkit-)?keyframes\b/i,
  /(?:^|[\s;{"'])(?:-webkit-)?animation(?:-name)?\s*:/i,
  /<(?:marquee|video)\b/i,
  /\.(?:gif|apng)(?=[?"')\s])/i,
]

/** Whether a still picture would freeze something. */
export const hasAnimatedContent = (html: string): boolean => matchesAny(html, ANIMATED)

const REMOTE = /(?:src|href|url)\s*[=(]\s*(?:["']\s*)?(https?:\/\/[^"')\s>]+)/gi

/** The app's own hosts. While it runs without TLS, as on a desk, its own address is one of them as it stands. */
function isAllowedAddress(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, host, origin } = new URL(address)
  const own = new URL(settings.apiBaseUrl)
  return origin === own.origin || (protocol === 'https:' && [own.host, ...settings.mediaHosts].includes(host))
}

/** True when it has remote parts and all of them come from the app's own hosts. */
export function usesOnlyAllowedRemoteHosts(html: string): boolean {
  const addresses = [...html.matchAll(REMOTE)]
  return addresses.length > 0 && addresses.every(([, address = '']) => isAllowedAddress(address))
}

/**
 * What the frame for this text may load and run. A page with scripts can't take new text, so one that grows is shown
 * without them until it is complete.
 */
export function chooseFrameMode(html: string, scriptsAllowed: boolean, introMode: boolean, growing = false): FrameMode {
  if (scriptsAllowed && !growing && hasActiveContent(html)) return 'scripts'
  if (scriptsAllowed || introMode) return 'open'
  return usesOnlyAllowedRemoteHosts(html) ? 'hosts' : 'closed'
}

/** Whether a picture can stand for the page: nothing moves in it, nothing runs, and nothing comes from elsewhere. */
export const isStillContent = (html: string, mode: FrameMode): boolean =>
  mode !== 'scripts' && !hasAnimatedContent(html) && (mode === 'closed' || !/[=("'\s](?:https?:)?\/\/\w/i.test(html))

/** More would keep a phone busy for seconds, and no frame of its own helps where frames share a thread. */
const MOST_TAGS = 12_000
const MOST_LENGTH = 3_000_000

export function isTooLarge(html: string): boolean {
  if (html.length > MOST_LENGTH) return true
  let tags = 0
  for (let at = html.indexOf('<'); at >= 0 && tags <= MOST_TAGS; at = html.indexOf('<', at + 1)) tags++
  return tags > MOST_TAGS
}
