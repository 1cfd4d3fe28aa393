import { settings } from '@/core/settings'

/** Stops at full-width punctuation, because pasted texts often continue right after the link. */
const LINK_IN_TEXT = /https?:\/\/[^\s<>"，。！？；：、）】》]+/i
const VIDEO_PATH = /(^|\/)video\/(\d{6,})(\/|$)/i

const belongsTo = (host: string, domain: string) => host === domain || host.endsWith(`.${domain}`)

/**
 * Returns the link to a video of the platform from a pasted text, or undefined for profiles, searches and other sites.
 * Only the first link counts.
 */
export function normalizePromotionLink(text: string): string | undefined {
  const found = LINK_IN_TEXT.exec(text)?.[0]
  if (!found || !URL.canParse(found)) return undefined
  const { hostname, pathname, search, searchParams, username, port } = new URL(found)
  if (username || port) return undefined
  const [main = '', share = '', short = ''] = settings.videoDomains
  if (!belongsTo(hostname, main) && !belongsTo(hostname, share)) return undefined
  const isVideo =
    (belongsTo(hostname, short) && pathname !== '/') ||
    VIDEO_PATH.test(pathname) ||
    /^\d{6,}$/.test(searchParams.get('modal_id') ?? '')
  const link = `https://${hostname}${pathname}${search}`
  return isVideo && link.length <= 500 ? link : undefined
}

export const promotionLinkError = (text: string): string | undefined =>
  text.trim() && !normalizePromotionLink(text) ? '仅支持有效的抖音视频链接' : undefined
