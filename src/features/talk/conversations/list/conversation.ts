import { parseTime } from '@/core/chinaTime'
import { type JsonObject, readBool, readInt, readObjectList, readRawText, readTime, textOf } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { readCardPreview } from '@/shared/messageText/cardText'
import { type CardType, normalizeCardType } from '@/shared/records/kinds'
import { formatClockTime, formatDate, isSameDay } from '@/ui/text/times'

/** A row of the messages tab: the chat with an agent, or the latest system message. */
export interface ConversationItem {
  /** The agent's id, if it is a chat. */
  readonly id: string
  readonly kind: 'agent' | 'system'
  readonly cardType?: CardType
  readonly title: string
  readonly preview: string
  /** A time in the service's format. */
  readonly lastActive: string
  /** `lastActive` as a number, because sorting would otherwise parse a thousand texts each time. */
  readonly activeAt: number | undefined
  readonly unread: number
  readonly pinned: boolean
  readonly avatarUrl?: string
}

/** Only missing texts get a default. Empty ones stay empty. */
export const parseConversationItem = (object: JsonObject): ConversationItem => ({
  id: textOf(object.model_id),
  kind: 'agent',
  cardType: normalizeCardType(object.card_type),
  title: readRawText(object.model_name, '智能体'),
  preview: readCardPreview(readRawText(object.last_message, '暂无消息')),
  lastActive: textOf(object.last_active),
  activeAt: readTime(object.last_active)?.getTime(),
  unread: readInt(object.unread),
  pinned: object.pinned === true,
  avatarUrl: textOf(object.model_avatar_url) || undefined,
})

/** Chats of type 1 are shown in another list. */
export function parseConversationPage(data: JsonObject | undefined): ListPage<ConversationItem> {
  const objects = readObjectList(data?.items, (object) => object)
  const isElsewhere = ({ type }: JsonObject) => readInt(type) === 1
  return {
    items: objects
      .filter((object) => !isElsewhere(object))
      .map(parseConversationItem)
      .filter(({ id }) => id !== ''),
    leftOut: objects.filter(isElsewhere).map((object) => textOf(object.model_id)),
    hasMore: readBool(data?.hasMore ?? data?.has_more, 'trimmed'),
  }
}

/** Returns undefined if there is no system message. "dcription" is the service's spelling. */
export function parseSystemItem(object: JsonObject | undefined): ConversationItem | undefined {
  if (!object || Object.keys(object).length === 0) return undefined
  return {
    id: `system_${readRawText(object.id, 'message')}`,
    kind: 'system',
    title: readRawText(object.title, '系统消息'),
    preview: readRawText(object.dcription, '暂无系统消息'),
    lastActive: textOf(object.create_time),
    activeAt: undefined,
    unread: readInt(object.un_read),
    pinned: false,
  }
}

export const pinnedFirst = (items: readonly ConversationItem[]): ConversationItem[] => [
  ...items.filter(({ pinned }) => pinned),
  ...items.filter(({ pinned }) => !pinned),
]

/** Whether the name or the last message contains the query. */
export function matchesQuery({ title, preview }: ConversationItem, query: string): boolean {
  const wanted = query.trim().toLowerCase()
  return title.toLowerCase().includes(wanted) || preview.toLowerCase().includes(wanted)
}

/** "09:05" today, "昨天", "03-07" this year, "2024-12-31" before. Texts that aren't times are returned unchanged. */
export function conversationTimeLabel(given: string | Date | undefined, now = new Date()): string {
  const time = typeof given === 'string' ? parseTime(given.trim()) : given
  if (!time) return String(given ?? '')
  if (isSameDay(time, now)) return formatClockTime(time)
  if (isSameDay(time, new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1))) return '昨天'
  const date = formatDate(time)
  return time.getFullYear() === now.getFullYear() ? date.slice(-5) : date
}
