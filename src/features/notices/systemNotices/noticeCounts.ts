import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, type JsonObject, readBool, readInt, readObjectList, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { throttle } from '@/core/throttle'
import { type UserPrefs, userPrefs } from '@/core/userPrefs'
import { fetchUnreadLists, sendChatRead, sendCommentsRead, sendSystemRead } from './api'

/** What the user has not seen yet. */
export interface NoticeCounts {
  readonly system: number
  readonly comments: number
  readonly likes: number
  readonly follows: number
  readonly commentsTotal: number
  readonly likesTotal: number
  readonly followsTotal: number
  /** Unread messages by agent id; agents without any are not in it. */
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

/** The service doesn't keep which likes and follows were seen; the app does. */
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
    // Type 1 are chats that have a list of their own.
    if (readInt(item.type) !== 1 && agentId && count > 0) unread.set(agentId, count)
  }
  return unread
}

/** Undefined when it failed: a network failure must not empty the badges. */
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
  /** Ids of the last lists that arrived; none before. */
  let listed: { likes?: Set<string>; follows?: Set<string> } = {}
  let running = false
  let runAgain = false
  /** What was marked read while a refresh was on its way: its answer may be older than that. */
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
      fresh.comments = items.filter((item) => !readBool(item.has_read ?? item.is_read, 'gomoku')).length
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

  /** Never fails. Calls during a refresh lead to one more after it. */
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
   * Runs `request` once at a time for each key, and `publish` when it went well. Answers whether it did.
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
    /** For the many occasions after which the numbers may be other ones. */
    refreshSoon: throttle(refresh),

    /** The user has opened this kind of notices. Failures are silent: the number then stays. */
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

  /** Whoever is quick reads the notices before the first counts are there. */
  async function rememberSeen(kind: 'likes' | 'follows') {
    const ids = listed[kind] ?? readIds(kind, await fetchUnreadLists[kind]())
    // an empty list would turn old notices new again
    if (ids.size > 0) await store.write(SEEN_UNDER[kind], [...ids])
  }
}

export const noticeCounts = perUser(() => createNoticeCounts())
