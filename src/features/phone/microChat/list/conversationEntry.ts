/*
 * Turns the service's loosely shaped answers into uniform rows, and holds the rules for joining,
 * sorting, comparing and searching them. Chats and groups are both read by
 * `readConversationEntry`, which leaves the draft empty; drafts are read separately and joined by
 * `attachDrafts`. Join them before sorting, searching or showing previews, because all three take
 * the draft into account. Nothing here keeps state, and rows are replaced by copies rather than
 * changed.
 */
import { parseTime } from '@/core/chinaTime'
import { pickInt, pickMessageText, pickMessageTextOr, pickTime } from '@/core/fields'
import { asJsonObject, isAbsent, type JsonObject, readObjectList, textOf, timeAt } from '@/core/json'
import { requireId } from '@/core/requireId'
import type { UnsentDraft } from '@/shared/microChat/api'
import { findList } from '@/shared/microChat/records/findList'
import { isMicroChatFriend } from '@/shared/microChat/records/friendship'
import { lastMessagePreview, onOneLine } from '@/shared/microChat/records/messageWords'
import { type ChatSpark, readChatSpark } from '@/shared/microChat/records/spark'
import { formatAge, formatShortDate } from '@/ui/text/times'

/** A row of the messenger's list: the chat with an agent or a group. */
export interface ConversationEntry {
  /**
   * Empty if the record has none, as is `targetId`; `isSameConversation` copes with both.
   */
  readonly conversationId: string
  /** The agent's id or the group's. */
  readonly targetId: string
  readonly isGroup: boolean
  readonly name: string
  readonly avatarUrl: string | undefined
  readonly lastMessage: string
  readonly lastMessageType: string
  /** In the service's format. */
  readonly lastTime: string
  /**
   * `lastTime` in milliseconds since 1970. It is undefined if that text isn't a time, and then
   * counts as 0 in sorting.
   */
  readonly activeAt: number | undefined
  readonly unreadCount: number
  readonly isPinned: boolean
  /**
   * False in groups, whatever the record says.
   */
  readonly isCouple: boolean
  readonly spark: ChatSpark | undefined
  /**
   * Set only by `attachDrafts`.
   */
  readonly draft: EntryDraft | undefined
  /** All texts and numbers of the service's record, for the search. */
  readonly record: string
}

export interface EntryDraft extends Pick<UnsentDraft, 'draftType' | 'targetId' | 'content' | 'clientRevision'> {
  readonly updatedAt: Date | undefined
}

const keysOf = (names: string) => names.split(' ')

/**
 * In these lists the order is the priority. The bare `id` is last, so that it counts only if no
 * more specific key has a text.
 */
const CONVERSATION_ID = keysOf('conversation_id conversationId chat_id chatId session_id sessionId id')
/**
 * `id` isn't among these, so a record with nothing but an `id` gets an empty `targetId`.
 */
const TARGET_ID = keysOf('target_id targetId model_id modelId friend_id friendId group_id groupId phone_id phoneId')
/**
 * Remarks come first, so they win over the agent's own name.
 */
const NAME = keysOf(
  'remark_name remarkName remark name target_name targetName friend_name friendName model_name modelName group_name groupName title',
)
const LAST_MESSAGE = keysOf(
  'last_message_content lastMessageContent last_message lastMessage latest_message latestMessage message content text',
)
const LAST_TYPE = keysOf('last_message_type lastMessageType message_type messageType')
const TIME = keysOf(
  'last_message_time lastMessageTime last_time lastTime updated_at updatedAt create_time createTime time',
)
const AVATAR = keysOf('avatar_url avatarUrl avatar head_url headUrl target_avatar targetAvatar')
const LISTS = keysOf('result data records list rows items conversations chatList chat_list')

/**
 * Returns undefined if no key has a value.
 */
const firstPresent = (fields: JsonObject, keys: readonly string[]) =>
  keys.map((key) => fields[key]).find((value) => !isAbsent(value))

/**
 * Accepts 1, "1", true and " YES ", for example. Other numbers, such as 2, mean no.
 */
function isYes(value: unknown): boolean {
  if (typeof value === 'number') return Math.trunc(value) === 1
  return ['1', 'true', 'yes'].includes(textOf(value).trim().toLowerCase())
}

/** Numbers are milliseconds since 1970. */
function readLastTime(fields: JsonObject): string {
  const value = firstPresent(fields, TIME)
  // Numbers become ISO texts, so that `lastTime` has one type for parsing and display.
  const text = typeof value === 'number' ? (timeAt(value)?.toISOString() ?? '') : textOf(value).trim()
  // The word "null" would otherwise appear in the list, because `conversationAge` returns unknown
  // texts unchanged.
  return text === 'null' ? '' : text
}

/**
 * Nested objects and booleans are left out. Lower case is needed because `matchesSearch` lowers
 * the query.
 */
const wordsOf = (fields: JsonObject) =>
  Object.values(fields)
    .filter((value) => typeof value === 'string' || typeof value === 'number')
    .join(' ')
    .toLowerCase()

export function readConversationEntry(fields: JsonObject): ConversationEntry {
  // Known first, because a group gets neither a couple's mark nor a spark.
  const isGroup = isMarkedGroup(fields)
  const lastTime = readLastTime(fields)
  return {
    conversationId: pickMessageTextOr(fields, CONVERSATION_ID, ''),
    targetId: pickMessageTextOr(fields, TARGET_ID, ''),
    isGroup,
    name: pickMessageTextOr(fields, NAME, '未命名会话'),
    avatarUrl: pickMessageText(fields, AVATAR),
    lastMessage: pickMessageTextOr(fields, LAST_MESSAGE, ''),
    lastMessageType: pickMessageTextOr(fields, LAST_TYPE, 'TEXT'),
    lastTime,
    activeAt: parseTime(lastTime)?.getTime(),
    unreadCount: pickInt(fields, ['unread', 'unread_count', 'unreadCount', 'badge']) ?? 0,
    isPinned: isYes(firstPresent(fields, ['is_pinned', 'isPinned', 'pinned'])),
    isCouple: !isGroup && pickMessageText(fields, ['romance_status', 'romanceStatus'])?.toUpperCase() === 'ACTIVE',
    spark: isGroup ? undefined : readChatSpark(fields),
    draft: undefined,
    record: wordsOf(fields),
  }
}

/**
 * Also used by `readChats` before a row is read, to let groups skip the friend check.
 */
const isMarkedGroup = (fields: JsonObject) => isYes(firstPresent(fields, ['is_group', 'isGroup', 'group']))

/** Leaves out agents who aren't friends of the user or aren't approved. */
export const readChats = (answer: unknown): ConversationEntry[] =>
  findList(answer, LISTS)
    .map(asJsonObject)
    .filter((fields) => fields !== undefined)
    .filter((fields) => isMarkedGroup(fields) || isMicroChatFriend(fields))
    .map(readConversationEntry)

export const readGroups = (answer: unknown): ConversationEntry[] =>
  readObjectList(findList(answer, LISTS), (fields) => {
    // A group without an id is left out of the list.
    const groupId = requireId(firstPresent(fields, ['groupId', 'group_id', 'id']))
    // The added fields come after the spread so that they win: the row is a group even if its
    // record doesn't say so, and an `id` of 9 reaches `targetId` through `groupId`.
    return readConversationEntry({ ...fields, is_group: true, groupId })
  })

const readDraftType = (fields: JsonObject) =>
  pickMessageTextOr(fields, ['draftType', 'draft_type', 'type'], '').toUpperCase()

/**
 * Relies on `isForTalk` having filtered the list: each type but GROUP becomes CHAT here, so "MAIL"
 * would turn into an agent's draft.
 */
function readDraft(fields: JsonObject): EntryDraft {
  return {
    draftType: readDraftType(fields) === 'GROUP' ? 'GROUP' : 'CHAT',
    targetId: requireId(pickMessageTextOr(fields, ['targetId', 'target_id'], '')),
    content: textOf(fields.content),
    clientRevision: pickInt(fields, ['clientRevision', 'client_revision']) ?? 0,
    updatedAt: pickTime(fields, ['updatedAt', 'updated_at']),
  }
}

/** The service's list also contains the drafts of other forms. */
const isForTalk = (item: unknown) => ['CHAT', 'GROUP'].includes(readDraftType(asJsonObject(item) ?? {}))

export const readDrafts = (answer: unknown): EntryDraft[] =>
  readObjectList(findList(answer, ['data', 'list', 'records', 'items']).filter(isForTalk), readDraft)

/**
 * The type is compared too, because an agent and a group can have the same id. A blank draft
 * doesn't count, so the last message stays visible.
 */
const isDraftOf = (draft: EntryDraft, { isGroup, targetId }: ConversationEntry) =>
  draft.targetId === targetId && (draft.draftType === 'GROUP') === isGroup && draft.content.trim() !== ''

/**
 * If several drafts fit, the last in the list wins. An entry without a fitting draft loses the one
 * it had.
 */
export const attachDrafts = (
  entries: readonly ConversationEntry[],
  drafts: readonly EntryDraft[],
): ConversationEntry[] =>
  entries.map((entry) => ({ ...entry, draft: drafts.findLast((draft) => isDraftOf(draft, entry)) }))

/** The time of the last message or of the user's draft. */
const newestOf = ({ activeAt = 0, draft }: ConversationEntry) => Math.max(activeAt, draft?.updatedAt?.getTime() ?? 0)

/** Pinned conversations first, in the service's order; then the others, newest first. */
export const sortConversations = (entries: readonly ConversationEntry[]): ConversationEntry[] =>
  entries.toSorted((one, other) => {
    // Two pinned rows give 0, and as sorting is stable they keep their order. If only `other` is
    // pinned, the result is 1 and it moves up.
    if (one.isPinned || other.isPinned) return Number(other.isPinned) - Number(one.isPinned)
    return newestOf(other) - newestOf(one)
  })

export function isSameConversation(one: ConversationEntry, other: ConversationEntry): boolean {
  if (one.isGroup !== other.isGroup) return false
  // Ids decide only if both rows have one. With "7" and an empty text the comparison falls through
  // to the conversation's id, and at last to the name.
  if (one.targetId && other.targetId) return one.targetId === other.targetId
  if (one.conversationId && other.conversationId) return one.conversationId === other.conversationId
  return one.name === other.name
}

/** The user's draft if there is one, else the last message. */
export const previewOf = ({ draft, lastMessage, lastMessageType }: ConversationEntry): string =>
  draft ? onOneLine(draft.content) : lastMessagePreview(lastMessageType, lastMessage)

/** Each word must occur somewhere: in the name, the last message or the rest of the record. */
export function matchesSearch(entry: ConversationEntry, query: string): boolean {
  // Spaces at the ends of the query leave empty strings, which are removed. A blank query
  // therefore has no words and matches every entry.
  const words = query.toLowerCase().split(/\s+/).filter(Boolean)
  if (words.length === 0) return true
  // The preview stands for the draft if there is one. The last message can still be found then, if
  // it is a plain text in the record.
  const text = `${entry.name} ${previewOf(entry)} ${entry.targetId} ${entry.record}`.toLowerCase()
  return words.every((word) => text.includes(word))
}

/** "5分钟前", "昨天", "03/07". Returns a text that isn't a time unchanged. */
export function conversationAge(time: string | Date, now?: Date): string {
  const known = typeof time === 'string' ? parseTime(time) : time
  // Beyond 7 days the date is shown, such as "04/21" for a time ten days ago.
  return known ? formatAge(known, { days: 7, date: formatShortDate, yesterday: true }, now) : String(time)
}
