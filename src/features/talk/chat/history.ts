import { settleGifts } from '@/features/money/gifts'
import { noticeCounts } from '@/features/notices/systemNotices'
import { fetchGiftHistory, fetchMessageList, GIFT_PAGE, HISTORY_PAGE, type PageAnchor } from './api'
import type { ChatStore } from './chatStore'
import { loadAffinity } from './loadAffinity'
import { type ChatMessage, messageFromGiftEvent, parseHistory } from './records/message'
import { replyId, replyOutbox, sentId } from './replyOutbox'
import { isGiftIn, isInHistory, isLocalItem, mergeTimeline, oldestGiftMessage, oldestTextMessage } from './timeline'

export interface NewestPage {
  readonly messages: readonly ChatMessage[]
  readonly gifts: readonly ChatMessage[]
}

/** Loads the messages and gifts of a chat: the newest page, later updates of it, and older pages. */
export function createHistory(chat: ChatStore) {
  const { agentId, state, older } = chat
  let giftHistoryEnabled = true
  let wantsReload = false

  const loadMessages = async (before?: PageAnchor) => parseHistory(await fetchMessageList(agentId, before))

  /** Returns an empty list if it fails, because the chat can be shown without gifts. */
  async function loadGifts(before?: PageAnchor): Promise<ChatMessage[]> {
    if (!giftHistoryEnabled) return []
    try {
      const events = await fetchGiftHistory(agentId, before)
      if (!before) await settleGifts(agentId, events)
      return events.map(messageFromGiftEvent)
    } catch (error) {
      giftHistoryEnabled = false
      console.debug('赠礼记录暂不可用:', error)
      return []
    }
  }

  async function loadNewest(): Promise<NewestPage> {
    giftHistoryEnabled = true
    const [messages, gifts] = await Promise.all([loadMessages(), loadGifts()])
    return { messages, gifts }
  }

  /** Replaces the whole timeline by the newest page and the items in `kept`. */
  function showNewest({ messages, gifts }: NewestPage, kept: readonly ChatMessage[] = []) {
    const timeline = mergeTimeline([...kept, ...messages, ...gifts])
    state.patch({ messages: timeline, status: 'success', errorText: '' })
    older.set({
      hasMoreHistory: messages.length >= HISTORY_PAGE,
      hasMoreGifts: gifts.length >= GIFT_PAGE,
      loadingMore: false,
    })
  }

  /** Items of the outbox, which aren't in the service's history yet. */
  function findUnsent(): readonly ChatMessage[] {
    const ids = replyOutbox.state.get().flatMap((entry) => [sentId(entry), replyId(entry)])
    return state.get().messages.filter(({ id }) => ids.includes(id))
  }

  /**
   * Updates the newest page. If it overlaps with the visible messages, older ones are kept, so that users who have
   * scrolled back don't lose their place.
   */
  function refreshNewest(page: NewestPage) {
    const { messages } = state.get()
    const start = oldestTextMessage(mergeTimeline(page.messages))
    const meeting = start ? messages.findIndex(({ id }) => id === start.id) : -1
    const past = messages.slice(meeting < 0 ? messages.length : meeting + 1)
    const before = older.get()
    const isNew = ({ id }: ChatMessage) => !messages.some((known) => known.id === id)
    const newGifts = page.gifts.filter(isNew)
    const local = messages.filter((message) => isLocalItem(message) && !isGiftIn(newGifts, message))
    const knownGifts = giftHistoryEnabled ? [] : messages.filter((message) => !isInHistory(message))
    showNewest(page, [...local, ...findUnsent(), ...knownGifts, ...past])
    if (past.some(({ sequence }) => sequence > 0)) older.set({ ...before, loadingMore: false })
    if (!page.messages.some(isNew)) return
    void loadAffinity(chat)
    void noticeCounts.markChatRead(agentId)
  }

  return {
    loadNewest,
    showNewest,
    refreshNewest,

    /** Rejects if the history can't be loaded. The visible messages stay then. */
    async reloadMessages(): Promise<void> {
      const isNewest = chat.beginRun()
      older.patch({ loadingMore: false })
      const page = await loadNewest()
      if (!isNewest()) return
      // A reply has begun meanwhile. This answer doesn't contain it, so it would disappear. Reload later instead.
      if (state.get().busy) {
        wantsReload = true
        return
      }
      refreshNewest(page)
    },

    /** Call this when a reply has ended. Returns true if a reload was skipped because of it. */
    takeMissedReload(): boolean {
      const missed = wantsReload
      wantsReload = false
      return missed
    },

    async loadOlder(): Promise<void> {
      const { hasMoreHistory, hasMoreGifts, loadingMore } = older.get()
      if (loadingMore || !(hasMoreHistory || hasMoreGifts)) return
      const isSameTimeline = chat.joinRun()
      const { messages } = state.get()
      const text = hasMoreHistory ? oldestTextMessage(messages) : undefined
      const gift = hasMoreGifts ? oldestGiftMessage(messages) : undefined
      older.patch({ loadingMore: true, failed: false })
      try {
        const [olderTexts, olderGifts] = await Promise.all([
          text ? loadMessages({ order: text.sequence, id: text.id }) : [],
          gift?.giftEvent ? loadGifts({ order: gift.sequence, id: gift.giftEvent.id }) : [],
        ])
        if (!isSameTimeline()) return
        const known = new Set(state.get().messages.map(({ id }) => id))
        // a page without anything new would be requested forever
        const goesOn = (page: readonly ChatMessage[], full: number) =>
          page.length >= full && page.some(({ id }) => !known.has(id))
        state.set((now) => ({ ...now, messages: mergeTimeline([...now.messages, ...olderTexts, ...olderGifts]) }))
        older.set({
          hasMoreHistory: goesOn(olderTexts, HISTORY_PAGE),
          hasMoreGifts: goesOn(olderGifts, GIFT_PAGE),
          loadingMore: false,
        })
      } catch (error) {
        if (isSameTimeline()) older.patch({ loadingMore: false, failed: true })
        console.debug('加载更早的消息失败:', error)
      }
    },
  }
}

export type ChatHistory = ReturnType<typeof createHistory>
