import { textOf } from '@/core/json'
import { showInAppBanner } from '@/ui/feedback'
import { fetchPendingReply } from './api'
import type { ChatStore } from './chatStore'
import type { ChatHistory, NewestPage } from './history'
import { makeMessage } from './records/message'
import type { SentMessages } from './sentMessages'
import { holdsUserText } from './timeline'

const USER_ID = 'pending_background_user'
const TYPING_ID = 'pending_background_typing'
const POLL_MS = 3000
/** About ten minutes. Then the user can send messages again, even if the service is still writing. */
const MOST_POLLS = 200

/** Waits for a reply that the service was already writing when the chat was opened, and then shows it. */
export function createBackgroundReply(chat: ChatStore, history: ChatHistory, sent: SentMessages) {
  const { agentId, state, page } = chat
  /** Identifies the current wait. Undefined if there is none. */
  let waitingFor: symbol | undefined
  /** The message that is being answered, or an empty text if the agent continues by itself. */
  let asked = ''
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

  /** Returns undefined if the service can't be asked. */
  async function askPending() {
    try {
      return (await fetchPendingReply(agentId)) ?? undefined
    } catch (error) {
      console.debug('查询未完成的回复失败:', error)
      return undefined
    }
  }

  async function loadNewest() {
    try {
      return await history.loadNewest()
    } catch (error) {
      console.debug('刷新退出前那条回复失败:', error)
      return undefined
    }
  }

  async function poll() {
    clearTimeout(timer)
    const mine = waitingFor
    if (!mine) return
    const isGivenUp = ++polls >= MOST_POLLS
    const answer = isGivenUp ? undefined : await askPending()
    const isOver = answer !== undefined && answer.pending !== true
    // Only the history shows whether the message was answered. Until it can be loaded, the message stays visible.
    const newest = isOver || isGivenUp ? await loadNewest() : undefined
    if (waitingFor !== mine) return
    if (newest) finish(newest, isOver)
    else schedule()
  }

  function finish(newest: NewestPage, isOver: boolean) {
    stop()
    chat.setBusy(false)
    chat.removeMessages(USER_ID, TYPING_ID)
    history.refreshNewest(newest)
    // Don't return the text if the service may still be working on it: sending it again would be paid twice.
    if (!isOver || !asked || holdsUserText(state.get().messages, asked)) return
    // The text is nowhere else on this device: it was sent from another one, or the storage has been emptied since.
    chat.returnText(asked)
    showInAppBanner({
      title: '上一条没有回复成功',
      message: '没有扣能量，内容已放回输入框，可以再发一次',
      icon: 'error_outline',
    })
  }

  return {
    /** Call this when the chat has been loaded. */
    async checkBackgroundReply(): Promise<void> {
      const isLatest = page.latest('pending reply')
      const answer = await askPending()
      if (!answer || waitingFor || !isLatest()) return
      if (state.get().status !== 'success' || state.get().busy) return
      if (answer.pending !== true || sent.isWaiting()) return
      asked = textOf(answer.content).trim()
      waitingFor = Symbol('reply')
      polls = 0
      // The service may have added the message to the history already.
      if (asked && !holdsUserText(state.get().messages.slice(0, 1), asked))
        chat.addMessage(makeMessage({ id: USER_ID, role: 'user', content: asked, createdAt: chat.nextTime() }))
      chat.addMessage(makeMessage({ id: TYPING_ID, role: 'ai', typing: true, createdAt: chat.nextTime() }))
      chat.setBusy(true)
      schedule()
    },

    /** Asks the service now instead of at the next poll. */
    hurry() {
      if (waitingFor) void poll()
    },

    stop,
  }
}
