import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, type JsonObject, readBool, readInt, readObjectList, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { throttle } from '@/core/throttle'
import { type UserPrefs, userPrefs } from '@/core/userPrefs'
import { fetchUnreadLists, sendChatRead, sendCommentsRead, sendSystemRead } from './api'

/** Each `Total` includes what the user has already seen. */
export interface NoticeCounts {
  readonly system: number
  readonly comments: number
  readonly likes: number
  readonly follows: number
  readonly commentsTotal: number
  readonly likesTotal: number
  readonly followsTotal: number
  /** Unread messages by agent id. Agents without unread messages are left out. */
  readonly chatUnread: ReadonlyMap<string, number>
}

export type NoticeCategory = 'system' | 'likes' | 'comments' | 'follows'

const NOTHING: NoticeCounts = {
  system: 0,
  comments: 0,
  likes: 0,
  follows: 0,
  commentsTotal: 0,
  likesTotal: 0,
  followsTotal: 0,
  chatUnread: new Map(),
}

/** The service doesn't know which likes and follows the user has seen, so the app stores their ids. */
const SEEN_UNDER = { likes: 'notification_seen_like_ids', follows: 'notification_seen_follow_ids' } as const

const readCount = (value: unknown) => Math.min(Math.max(readInt(value), 0), 999_999)

const readItems = (data: unknown) => readObjectList(data, (item) => item)

const ID_KEYS = { likes: ['id'], follows: ['concern_id', 'id'] } as const

function readIds(kind: keyof typeof ID_KEYS, data: unknown): Set<string> {
  const idOf = (item: JsonObject) => ID_KEYS[kind].map((key) => textOf(item[key]).trim()).find(Boolean)
  return new Set(readItems(data).flatMap((item) => idOf(item) ?? []))
}

function readChatUnread(data: unknown): Map<string, number> {
  const unread = new Map<string, number>()
  for (const item of readItems(data)) {
    const agentId = textOf(item.model_id).trim()
    const count = readCount(item.unread ?? item.un_read ?? item.unread_count)
    // Chats of type 1 belong to another list.
    if (readInt(item.type) !== 1 && agentId && count > 0) unread.set(agentId, count)
  }
  return unread
}

/** Returns undefined if the request fails, because a network failure must not reset the counts. */
async function settle(call: Promise<unknown>): Promise<{ data: unknown } | undefined> {
  try {
    return { data: await call }
  } catch (error) {
    console.debug('消息未读数加载失败', error)
    return undefined
  }
}

export function createNoticeCounts(store: Pick<UserPrefs, 'readTextList' | 'write'> = userPrefs()) {
  const counts = stateHolder(NOTHING)
  /** The ids in the last lists that were loaded. */
  let listed: { likes?: Set<string>; follows?: Set<string> } = {}
  let running = false
  let runAgain = false
  /** What was marked as read during a refresh, whose answer may still contain the old counts. */
  let markedMeanwhile = new Set<string>()
  const marking = new Set<string>()

  async function countUnseen(kind: 'likes' | 'follows', ids: Set<string>): Promise<number> {
    const seen = new Set(await store.readTextList(SEEN_UNDER[kind]))
    return [...ids].filter((id) => !seen.has(id)).length
  }

  async function loadCounts() {
    const [chats, system, comments, likes, follows] = await Promise.all([
      settle(fetchUnreadLists.chats()),
      settle(fetchUnreadLists.system()),
      settle(fetchUnreadLists.comments()),
      settle(fetchUnreadLists.likes()),
      settle(fetchUnreadLists.follows()),
    ])
    const likeIds = likes && readIds('likes', likes.data)
    const followIds = follows && readIds('follows', follows.data)
    const unseenLikes = likeIds && (await countUnseen('likes', likeIds))
    const unseenFollows = followIds && (await countUnseen('follows', followIds))

    listed = { likes: likeIds ?? listed.likes, follows: followIds ?? listed.follows }
    const fresh: { -readonly [Field in keyof NoticeCounts]?: NoticeCounts[Field] } = {}
    if (system) {
      const object = asJsonObject(system.data)
      fresh.system = readCount(object?.un_read ?? object?.unread)
    }
    if (comments) {
      const items = readItems(comments.data)
      fresh.comments = items.filter((item) => !readBool(item.has_read ?? item.is_read, 'strict')).length
      fresh.commentsTotal = items.length
    }
    if (likes) Object.assign(fresh, { likes: unseenLikes, likesTotal: readItems(likes.data).length })
    if (follows) Object.assign(fresh, { follows: unseenFollows, followsTotal: readItems(follows.data).length })
    if (chats) {
      const unread = readChatUnread(chats.data)
      for (const agentId of unread.keys()) if (markedMeanwhile.has(`chat:${agentId}`)) unread.delete(agentId)
      fresh.chatUnread = unread
    }
    for (const category of ['system', 'comments', 'likes', 'follows'] as const)
      if (markedMeanwhile.has(category)) delete fresh[category]
    counts.patch(fresh)
  }

  /** Never rejects. Calls during a refresh cause a single further one. */
  async function refresh(): Promise<void> {
    if (running) {
      runAgain = true
      return
    }
    running = true
    markedMeanwhile = new Set()
    try {
      await loadCounts()
    } catch (error) {
      console.debug('消息未读数读取失败', error)
    } finally {
      running = false
    }
    if (runAgain) {
      runAgain = false
      await refresh()
    }
  }

  /**
   * Sends `request`, unless one with the same key is running, and then calls `publish`. Returns whether it succeeded.
   */
  async function mark(key: string, request: () => Promise<unknown>, publish: () => void): Promise<boolean> {
    if (marking.has(key)) return false
    marking.add(key)
    try {
      await request()
      markedMeanwhile.add(key)
      publish()
      return true
    } catch (error) {
      console.debug('消息已读状态更新失败', error)
      return false
    } finally {
      marking.delete(key)
    }
  }

  return {
    state: counts as Watchable<NoticeCounts>,
    refreshNoticeCounts: refresh,
    /** For frequent events that may have changed the counts. */
    refreshSoon: throttle(refresh),

    /** Call this when the user opens notices of this category. If it fails, the count stays and the user isn't told. */
    markNoticeCategorySeen(category: NoticeCategory): Promise<boolean> {
      const requests: Record<NoticeCategory, () => Promise<unknown>> = {
        system: sendSystemRead,
        comments: sendCommentsRead,
        likes: () => rememberSeen('likes'),
        follows: () => rememberSeen('follows'),
      }
      return mark(category, requests[category], () => counts.patch({ [category]: 0 }))
    },

    markChatRead(agentId: string): Promise<boolean> {
      const id = agentId.trim()
      if (!id) return Promise.resolve(false)
      return mark(
        `chat:${id}`,
        () => sendChatRead(id),
        () => counts.patch({ chatUnread: new Map([...counts.get().chatUnread].filter(([agent]) => agent !== id)) }),
      )
    },
  }

  /** Loads the list if the user opens the notices before the first refresh is complete. */
  async function rememberSeen(kind: 'likes' | 'follows') {
    const ids = listed[kind] ?? readIds(kind, await fetchUnreadLists[kind]())
    // storing an empty list would turn all old notices into new ones
    if (ids.size > 0) await store.write(SEEN_UNDER[kind], [...ids])
  }
}

export const noticeCounts = perUser(() => createNoticeCounts())
