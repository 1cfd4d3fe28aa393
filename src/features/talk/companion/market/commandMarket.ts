/*
 * Holds the state behind the command market: the query, the list that reads this query through
 * `state.get`, one running action and a short-lived notice. A new query is stored before the list
 * is reset and refreshed, so that the load uses it. Acquiring and listing share `busyId` as a lock
 * and test it again after the user's confirmation, since another action may have started while the
 * dialog was open. Once `close()` was called, the outcome of a running purchase goes to a snack
 * instead of a notice.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { type PagedHolder, pagedHolder } from '@/core/pagedHolder'
import { session } from '@/core/session'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { isRefusal } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { acquireMarketCommand, fetchMarketPage, type MarketQuery, setCommandListed } from './api'
import type { MarketCommand } from './marketCommand'

export interface MarketNotice {
  readonly text: string
  readonly isSuccess: boolean
}

export interface CommandMarketState extends MarketQuery {
  /** The command that is being imported or listed. Only one at a time. */
  readonly busyId: string
  readonly notice?: MarketNotice
  /**
   * Absent until the session has been read, so `isOwn` can't recognise the user's commands by
   * author before that.
   */
  readonly userId?: string
}

export interface CommandMarketHolder {
  readonly state: Watchable<CommandMarketState>
  readonly list: PagedHolder<MarketCommand>
  /** Changes the tab, the order or the keyword, and loads the list again. */
  choose(query: Partial<MarketQuery>): void
  search(text: string): void
  isOwn(command: MarketCommand): boolean
  /** Gets a command for the agent. Returns undefined if the user declines or the request fails. */
  acquire(command: MarketCommand): Promise<MarketCommand | undefined>
  toggleListing(command: MarketCommand): Promise<void>
  /** Call this after a command was published or changed. */
  noteSubmitted(text: string): void
  hideNotice(): void
  close(): void
}

export interface MarketInput {
  /** How many more commands the agent can have. */
  freeSlots: number
  confirmImport(command: MarketCommand, isOwn: boolean): Promise<boolean>
  confirmUnlist(): Promise<boolean>
}

const SEARCH_PAUSE = 350
const NOTICE_MS = 5000

/** The command market, opened from an agent's editor. */
export function createCommandMarket({ freeSlots, confirmImport, confirmUnlist }: MarketInput): CommandMarketHolder {
  const state = stateHolder<CommandMarketState>({ tab: 'square', sort: 'new', keyword: '', busyId: '' })
  const list = pagedHolder<MarketCommand, MarketQuery>({
    load: fetchMarketPage,
    keyOf: ({ id }) => id,
    query: state.get,
  })
  let searching: ReturnType<typeof setTimeout> | undefined
  let hiding: ReturnType<typeof setTimeout> | undefined
  let isClosed = false
  void session.readUserId().then((userId) => state.patch({ userId }))

  const showNotice = (text: string, isSuccess = false) => {
    // Without this, the timer of an earlier notice would hide the new one before its full time.
    clearTimeout(hiding)
    state.patch({ notice: { text, isSuccess } })
    hiding = setTimeout(() => state.patch({ notice: undefined }), NOTICE_MS)
  }
  const fail = (error: unknown, fallback: string) => {
    tellFailure(error, fallback, isClosed ? undefined : showNotice)
  }
  const choose = (query: Partial<MarketQuery>) => {
    const known = state.get()
    const next = { ...known, ...query }
    // Compares just the three query fields, because `state` also holds `busyId`, the notice and
    // the user id. Choosing the current tab again therefore loads nothing.
    if (next.tab === known.tab && next.sort === known.sort && next.keyword === known.keyword) return
    state.set(next)
    list.reset()
    void list.refresh()
  }
  const isOwn = ({ authorId }: MarketCommand) => {
    const { tab, userId } = state.get()
    // Everything under the "mine" tab counts as own. The check for a non-empty `userId` keeps an
    // unknown user from matching a command whose author id is empty.
    return tab === 'mine' || (Boolean(userId) && userId === authorId)
  }

  return {
    state,
    list,
    choose,
    isOwn,
    search(text) {
      clearTimeout(searching)
      // Each keystroke restarts the timer, so one load starts 350 ms after the last one.
      searching = setTimeout(() => choose({ keyword: text.trim() }), SEARCH_PAUSE)
    },
    async acquire(command) {
      if (state.get().busyId) return undefined
      if (freeSlots <= 0) {
        showNotice('这个智能体已经有 8 条指令了，先删掉一条再导入')
        return undefined
      }
      // Two quick taps both pass the first `busyId` check, as the lock is set only after the
      // confirmation. The second check stops the later one.
      if (!(await confirmImport(command, isOwn(command))) || isClosed || state.get().busyId) return undefined
      state.patch({ busyId: command.id })
      try {
        const acquired = await acquireMarketCommand(command.id)
        if (isClosed) showSnack(`「${command.title}」已获取，可以在指令广场的「已获取」里导入`)
        else if (acquired.commandPrompt.trim()) return acquired
        else showNotice('这条指令没有内容，没法导入')
      } catch (error) {
        // the user never pays twice for a command, so it is safe to try again after a lost answer
        if (!isClosed && tellEnergyShortage(error)) return undefined
        void list.renew({ whole: true, quietly: true })
        // A refusal is a definite answer and its reason can be shown. With other errors the
        // purchase may have gone through, so the text leaves the outcome open.
        if (isRefusal(error)) fail(error, '获取失败')
        else {
          const text = '没有收到结果，可能已经获取成功。再试一次不会重复扣能量'
          if (isClosed) showSnack(text)
          else showNotice(text)
        }
      } finally {
        // Also runs after the early returns inside `try`, so the lock is released on each path.
        state.patch({ busyId: '' })
      }
      return undefined
    },
    async toggleListing({ id, listed, review }) {
      if (state.get().busyId || (listed && !(await confirmUnlist())) || state.get().busyId) return
      state.patch({ busyId: id })
      try {
        await setCommandListed(id, !listed)
        // Changes the entry in place after the service has accepted, so the list needn't be loaded
        // again.
        await list.edit((all) => all.map((one) => (one.id === id ? { ...one, listed: !listed } : one)))
        const relisted = review === 'approved' ? '已重新上架' : '已上架，审核通过后会出现在广场里'
        showNotice(listed ? '已下架' : relisted, true)
      } catch (error) {
        fail(error, listed ? '下架失败' : '上架失败')
        void list.renew({ whole: true, quietly: true })
      }
      state.patch({ busyId: '' })
    },
    noteSubmitted(text) {
      showNotice(text, true)
      void list.refresh()
    },
    hideNotice: () => state.patch({ notice: undefined }),
    close() {
      isClosed = true
      // A pending search would otherwise start a load after closing. A running purchase isn't
      // cancelled.
      clearTimeout(searching)
      clearTimeout(hiding)
    },
  }
}
