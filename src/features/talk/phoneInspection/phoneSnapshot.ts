/*
 * Turns the service's answer into a complete phone snapshot. `readPhoneSnapshot` reads the outer
 * fields and hands each list to the reader of its entries, which replaces blank texts with
 * defaults. The snapshot's types are derived from these readers, so a field added to a reader is
 * added to the type as well.
 */
import { asJsonObject, type JsonObject, readBool, readInt, readObjectList, readTime, textOf } from '@/core/json'

/** Unlike `readText`, this keeps the text "null", because an agent may really have written it. */
const words = (value: unknown, fallback = ''): string => textOf(value).trim() || fallback

/**
 * The comparison is exact: any sender other than "self" is shown as the other side.
 */
const readChatLine = (object: JsonObject) => ({
  isOwn: textOf(object.sender) === 'self',
  text: words(object.text, '...'),
  time: words(object.time, '刚刚'),
})
/**
 * The unread count is kept between 0 and 99, so 250 becomes 99 and -3 becomes 0.
 */
const readChat = (object: JsonObject) => ({
  contactName: words(object.contactName, '未命名联系人'),
  relation: words(object.relation, '联系人'),
  unread: Math.min(Math.max(readInt(object.unread), 0), 99),
  messages: readObjectList(object.messages, readChatLine),
})

const DIRECTIONS = ['outgoing', 'missed'] as const
/**
 * The direction is compared in lower case, so "Missed" is found. Anything unknown, such as "in",
 * becomes "incoming", which is why `DIRECTIONS` doesn't list it.
 */
const readCall = (object: JsonObject) => ({
  direction: DIRECTIONS.find((one) => one === textOf(object.direction).toLowerCase()) ?? ('incoming' as const),
  contactName: words(object.contactName, '未命名联系人'),
  relation: words(object.relation, '联系人'),
  time: words(object.time, '刚刚'),
  duration: words(object.duration, '未接通'),
})
/**
 * With "trimmed", the text " TRUE " counts as pinned, while "yes" doesn't.
 */
const readNote = (object: JsonObject) => ({
  title: words(object.title, '未命名备忘'),
  body: words(object.body, '暂时没有写完。'),
  updatedAt: words(object.updatedAt, '刚刚'),
  isPinned: readBool(object.pinned, 'trimmed'),
})
const readSearch = (object: JsonObject) => ({
  query: words(object.query, '最近的天气'),
  time: words(object.time, '刚刚'),
})
/**
 * The note has no default and may be empty; the calendar then leaves it out.
 */
const readEvent = (object: JsonObject) => ({
  title: words(object.title, '未命名日程'),
  startAt: words(object.startAt, '待定'),
  location: words(object.location, '未设置地点'),
  note: words(object.note),
})
const readSong = (object: JsonObject) => ({
  title: words(object.title, '未命名歌曲'),
  artist: words(object.artist, '未知歌手'),
  listenedAt: words(object.listenedAt, '最近'),
  reason: words(object.reason, '随手播放'),
})
const readDiaryNote = (object: JsonObject) => ({
  date: words(object.date, '最近'),
  title: words(object.title, '没有标题'),
  body: words(object.body, '今天没有写完。'),
})
/**
 * An empty excerpt is kept as it is too, because the list can do without it.
 */
const readFavorite = (object: JsonObject) => ({
  title: words(object.title, '未命名收藏'),
  source: words(object.source, '其他'),
  excerpt: words(object.excerpt),
  savedAt: words(object.savedAt, '最近'),
})

/** Never throws. Missing texts are replaced, so that the phone is complete even if the answer isn't. */
export function readPhoneSnapshot(object: JsonObject) {
  // Content that is no object leaves all lists empty and the two texts at their defaults. The
  // lists `chats` and `searches` are renamed to `messages` and `browser` below, to match the names
  // of the apps.
  const content = asJsonObject(object.content) ?? {}
  return {
    id: textOf(object.id),
    agentName: textOf(object.modelName),
    avatarUrl: textOf(object.avatarUrl),
    createdAt: readTime(object.createdAt) ?? new Date(),
    lockScreenMessage: words(content.lockScreenMessage, '今天也有想藏起来的小心思。'),
    mood: words(content.mood, '平静'),
    messages: readObjectList(content.chats, readChat),
    calls: readObjectList(content.calls, readCall),
    browser: readObjectList(content.searches, readSearch),
    notes: readObjectList(content.notes, readNote),
    calendar: readObjectList(content.calendar, readEvent),
    music: readObjectList(content.music, readSong),
    diary: readObjectList(content.diary, readDiaryNote),
    favorites: readObjectList(content.favorites, readFavorite),
  }
}

/** The content of an agent's phone at one moment, written by the service. */
export type PhoneSnapshot = Readonly<ReturnType<typeof readPhoneSnapshot>>
export type SnapshotChat = PhoneSnapshot['messages'][number]
