import { pickText, pickTextOr } from '@/core/fields'
import { type JsonObject, textOf } from '@/core/json'
import { settings } from '@/core/settings'
import { type NoticeJump, parseNoticeJump } from './jump'

const MOST_PICTURES = 6

/** An agent has written to the user on its own. */
export interface ProactiveNotice {
  readonly noticeId: string
  readonly noticeType: string
  readonly agentId: string
  readonly agentName: string
  readonly avatarUrl: string | undefined
  readonly content: string
}

export function parseProactiveNotice(object: JsonObject): ProactiveNotice {
  return {
    noticeId: pickTextOr(object, ['noticeId', 'notice_id']),
    noticeType: pickTextOr(object, ['noticeType', 'notice_type'], 'MESSAGE').toUpperCase(),
    agentId: pickTextOr(object, ['modelId', 'model_id']),
    agentName: pickTextOr(object, ['agentName', 'agent_name'], '智能体'),
    avatarUrl: pickText(object, ['agentAvatarUrl', 'agent_avatar_url', 'avatarUrl']),
    content: pickTextOr(object, ['content', 'body']),
  }
}

export const isValidProactiveNotice = ({ content, noticeId, agentId }: ProactiveNotice): boolean =>
  content !== '' && (noticeId !== '' || agentId !== '')

/** The same notice can arrive by socket and by request, and has the same key both times. */
export const proactiveNoticeKey = ({ noticeId, noticeType, agentId, content }: ProactiveNotice): string =>
  noticeId || [noticeType, agentId, content].join('\0')

/** A notice to all users that each of them has to confirm. */
export interface UrgentNotice {
  readonly noticeId: string
  readonly title: string
  readonly content: string
  readonly imageUrls: readonly string[]
  readonly jump: NoticeJump
}

/** Pictures must use HTTPS, except those from the service's own address. */
const isSafePicture = (address: string) =>
  address.startsWith('https://') || address.startsWith(`${settings.apiBaseUrl}/`)

/** Some notices contain the list as JSON in a text. */
function readListInText(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

export function readNoticeImages(value: unknown): string[] {
  const list = typeof value === 'string' ? readListInText(value) : value
  if (!Array.isArray(list)) return []
  return list
    .map((item) => textOf(item).trim())
    .filter(isSafePicture)
    .slice(0, MOST_PICTURES)
}

export function parseUrgentNotice(object: JsonObject): UrgentNotice {
  return {
    noticeId: textOf(object.noticeId ?? object.notice_id).trim(),
    title: textOf(object.title).trim() || '重要系统通知',
    content: textOf(object.content).trim(),
    imageUrls: readNoticeImages(object.images),
    jump: parseNoticeJump(object),
  }
}

export const urgentNoticeKey = ({ noticeId, title, content, imageUrls }: UrgentNotice): string =>
  noticeId || [title, content, imageUrls.join('|')].join('\0')

/** Shown to all users when the app starts, until they have dismissed it for good. */
export interface AppAnnouncement {
  readonly enabled: boolean
  readonly announcementKey: string
  readonly title: string
  readonly content: string
  readonly imageUrl: string
  readonly jump: NoticeJump
}

export function parseAppAnnouncement(object: JsonObject): AppAnnouncement {
  return {
    enabled: textOf(object.enabled) === 'true',
    announcementKey: textOf(object.announcementKey).trim(),
    title: textOf(object.title).trim(),
    content: textOf(object.content).trim(),
    imageUrl: textOf(object.image_url).trim(),
    jump: parseNoticeJump(object),
  }
}

export const isShowableAnnouncement = ({ enabled, announcementKey, title, content }: AppAnnouncement): boolean =>
  enabled && announcementKey !== '' && title !== '' && content !== ''
