/*
 * Loads the users somebody has blocked, page by page, and lifts a block on request. Both `refresh`
 * and `loadMore` go through `load`, which lets one request run at a time and shares its promise.
 * Rows are merged by user id, because entries can move between pages while the list is open. After
 * a successful unblock the row is removed at once, and then the list is loaded again from page 0.
 */
import { ApiException, apiErrorTextOr, apiGet, raisingCall } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { asJsonObject, type JsonObject, readBool, readInt, readObjectList, readText, readTime } from '@/core/json'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { unblockUser } from '@/shared/people/unblockUser'
import { showSnack } from '@/ui/feedback'

export interface BlockedUser {
  readonly userId: string
  readonly userName: string
  readonly avatarUrl: string
  readonly avatarFrameKey: string
  readonly avatarFrameUrl: string
  readonly accountDeleted: boolean
  readonly blockedAt: Date | undefined
}

const readBlockedUser = (item: JsonObject): BlockedUser => ({
  userId: readText(item.user_id),
  userName: readText(item.user_name, '未命名用户'),
  avatarUrl: readText(item.avatar_url),
  avatarFrameKey: readText(item.avatar_frame_key),
  avatarFrameUrl: readText(item.avatar_frame_url),
  accountDeleted: readBool(item.account_deleted, 'trimmed'),
  blockedAt: readTime(item.blocked_at),
})

const PAGE_SIZE = 20
const FAILED = '拉黑列表加载失败'

async function loadBlockedUsers(page: number) {
  const call = apiGet('/user/blocked-users', { query: { page, page_size: PAGE_SIZE } })
  const data = asJsonObject(await raisingCall(FAILED, call))
  // An answer that isn't an object counts as a failure, so it ends up in `loadError` and isn't
  // mistaken for an empty list.
  if (!data) throw new ApiException(FAILED)
  return {
    users: readObjectList(data.items, readBlockedUser),
    hasMore: readBool(data.hasMore ?? data.has_more, 'trimmed'),
    total: readInt(data.total),
  }
}

/** "2025年3月5日", as the user's own calendar has it. */
export function blockedAtText({ blockedAt }: BlockedUser): string {
  if (!blockedAt) return '未知时间'
  // `getMonth` counts from 0: March gives 2, shown as 3.
  return `${blockedAt.getFullYear()}年${blockedAt.getMonth() + 1}月${blockedAt.getDate()}日`
}

/**
 * `hasMore` starts as true so that `loadMore` also works before the first refresh; it then asks
 * for page 0.
 */
const firstState = {
  users: [] as readonly BlockedUser[],
  total: 0,
  loading: false,
  hasMore: true,
  loadError: undefined as unknown,
  /** Ids of those who are being unblocked. */
  unblocking: new Set() as ReadonlySet<string>,
}

/** `confirm` asks before somebody is unblocked. */
export function createBlockedUserList(
  page: Pick<Page, 'alive'>,
  confirm: (user: BlockedUser) => Promise<boolean | undefined>,
) {
  const state = stateHolder(firstState)
  let nextPage = 0
  let running: Promise<void> = Promise.resolve()

  async function loadPage(isRefresh: boolean) {
    const number = isRefresh ? 0 : nextPage
    state.patch({ loading: true })
    try {
      const answer = await loadBlockedUsers(number)
      // The rows are read after the answer has come, so a row that was removed meanwhile isn't put
      // back from an old copy. A refresh starts with an empty map, but the old rows stay visible
      // until then.
      const byId = new Map((isRefresh ? [] : state.get().users).map((user) => [user.userId, user]))
      // A user who is already listed keeps their place and data; only unknown ids are appended.
      for (const user of answer.users) if (!byId.has(user.userId)) byId.set(user.userId, user)
      // Moved on only after success, so that a failed page is asked for again.
      nextPage = number + 1
      state.patch({ ...answer, users: [...byId.values()], loadError: undefined })
    } catch (loadError) {
      // Rows, `hasMore` and `nextPage` stay as they were. Since the error ends here, those who
      // wait for `running` don't have to handle it.
      state.patch({ loadError })
    } finally {
      state.patch({ loading: false })
    }
  }

  /** One load at a time: whoever comes meanwhile waits for the one that runs. */
  function load(isRefresh: boolean): Promise<void> {
    const { loading, hasMore } = state.get()
    // `loadPage` sets `loading` before its first await, so a second call right after this one
    // already sees it. When nothing is left to load, the caller gets the last promise, which has
    // settled. A refresh during `loadMore` also just waits for that page.
    if (!loading && (isRefresh || hasMore)) running = loadPage(isRefresh)
    return running
  }

  function markUnblocking(userId: string, isRunning: boolean) {
    // Copied, because the first set belongs to `firstState`, which is shared by all lists.
    const unblocking = new Set(state.get().unblocking)
    if (isRunning) unblocking.add(userId)
    else unblocking.delete(userId)
    state.patch({ unblocking })
  }

  return {
    state,
    refresh: () => load(true),
    loadMore: () => load(false),

    async unblock(user: BlockedUser) {
      const { userId, userName } = user
      // The mark is checked after the question, since two questions for the same user may both be
      // answered with yes. Nothing is awaited between this check and the marking below, so only
      // one of them gets through.
      if ((await confirm(user)) !== true || state.get().unblocking.has(userId)) return
      haptic('light')
      markUnblocking(userId, true)
      try {
        await unblockUser(userId)
        if (!page.alive) return
        showSnack(`已解除对“${userName}”的拉黑`)
        const { users, total } = state.get()
        state.patch({ users: users.filter((other) => other.userId !== userId), total: Math.max(0, total - 1) })
        // A page that is on its way was counted with the old rows, and may bring this one back.
        await running
        // Removing a row shifts the later ones: with 33 users, the one at position 21 moves onto
        // page 0, and going on with page 1 would skip it. Starting over also resets `nextPage`.
        await load(true)
      } catch (error) {
        if (page.alive) showSnack(apiErrorTextOr(error, '解除拉黑失败'))
      } finally {
        // Also runs when the page has been closed or the request failed, so the user can be tried
        // again.
        markUnblocking(userId, false)
      }
    },
  }
}
