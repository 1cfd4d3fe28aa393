import { textOf } from '@/core/json'
import { noticeCounts } from '@/features/notices/systemNotices'
import { fetchPendingReply } from './api'
import type { ChatStore } from './chatStore'
import type { ChatHistory } from './history'
import { makeMessage } from './records/message'
import type { SentMessages } from './sentMessages'
import { holdsUserText } from './timeline'

const USER_ID = 'pending_background_user'
const TYPING_ID = 'pending_background_typing'
const POLL_MS = 3000
/** About ten minutes: then the chat is free again, whatever the service still does. */
const MOST_POLLS = 200

/** A reply that the service was still writing when the user left: waits for its end, then shows it. */
export function createBackgroundReply(chat: ChatStore, history: ChatHistory, sent: SentMessages) {
  const { agentId, state, page } = chat
  /** One for each wait. */
  let waitingFor: symbol | undefined
  let polls = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  const stop = () => {
    clearTimeout(timer)
    waitingFor = undefined
  }
  page.onClose(stop)

  const schedule = () => {
    clearTimeout(timer)
    timer = setTimeout(poll, POLL_MS)
  }

  /** Undefined when the service can't be asked. */
  async function askPending() {
    try {
      return (await fetchPendingReply(agentId)) ?? undefined
    } catch (error) {
      console.debug('查询未完成的回复失败:', error)
      return undefined
    }
  }

  async function poll() {
    clearTimeout(timer)
    const mine = waitingFor
    if (!mine) return
    const isLast = ++polls >= MOST_POLLS
    const answer = isLast ? undefined : await askPending()
    if (waitingFor !== mine) return
    if (isLast || (answer && answer.pending !== true)) await finish()
    else schedule()
  }

  async function finish() {
    stop()
    chat.setBusy(false)
    let isLoaded = true
    try {
      await history.reloadMessages()
    } catch (error) {
      isLoaded = false
      console.debug('刷新退出前那条回复失败:', error)
    }
    if (!page.alive) return
    chat.removeMessages(USER_ID, TYPING_ID)
    // The user may have sent something else by now, or opened the chat anew: after that the rest is found out.
    if (!isLoaded || state.get().busy || state.get().status !== 'success') return
    void noticeCounts.markChatRead(agentId)
  }

  return {
    /** Asked once the chat has been loaded, and while the fate of a message is unknown. */
    async checkBackgroundReply(): Promise<void> {
      const isLatest = page.latest('pending reply')
      const answer = await askPending()
      if (!answer || waitingFor || !isLatest()) return
      if (state.get().status !== 'success' || state.get().busy) return
      if (answer.pending !== true || sent.isWaiting()) return
      const text = textOf(answer.content).trim()
      waitingFor = Symbol('reply')
      polls = 0
      // The service may have put the message into the history already.
      if (text && !holdsUserText(state.get().messages.slice(0, 1), text))
        chat.addMessage(makeMessage({ id: USER_ID, role: 'user', content: text, createdAt: chat.nextTime() }))
      chat.addMessage(makeMessage({ id: TYPING_ID, role: 'ai', typing: true, createdAt: chat.nextTime() }))
      chat.setBusy(true)
      schedule()
    },

    /** Asks now instead of at the next tick; answers whether a reply is being waited for. */
    hurry(): boolean {
      if (waitingFor) void poll()
      return waitingFor !== undefined
    },

    stop,
  }
}
