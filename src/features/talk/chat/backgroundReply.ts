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
/** About ten minutes: then the chat is free again, whatever the service still does. */
const MOST_POLLS = 200

/** A reply that the service was still writing when the user left: waits for its end, then shows it. */
export function createBackgroundReply(chat: ChatStore, history: ChatHistory, sent: SentMessages) {
  const { agentId, state, page } = chat
  /** One for each wait. */
  let waitingFor: symbol | undefined
  /** The message that is being answered; empty when the agent goes on by itself. */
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

  /** Undefined when the service can't be asked. */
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
    // Only the history tells what became of the message: until it can be read, the words stay in sight.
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
    // The service may still be at it: the same words once more would be paid twice.
    if (!isOver || !asked || holdsUserText(state.get().messages, asked)) return
    // It was sent from another device, or the storage was emptied since: nothing else here holds the words.
    chat.returnText(asked)
    showInAppBanner({
      title: '上一条没有回复成功',
      message: '没有扣能量，内容已放回输入框，可以再发一次',
      icon: 'error_outline',
    })
  }

  return {
    /** Asked once the chat has been loaded, and while the fate of a message is unknown. */
    async checkBackgroundReply(): Promise<void> {
      const isLatest = page.latest('pending reply')
      const answer = await askPending()
      if (!answer || waitingFor || !isLatest()) return
      if (state.get().status !== 'success' || state.get().busy) return
      if (answer.pending !== true || sent.isWaiting()) return
      asked = textOf(answer.content).trim()
      waitingFor = Symbol('reply')
      polls = 0
      // The service may have put the message into the history already.
      if (asked && !holdsUserText(state.get().messages.slice(0, 1), asked))
        chat.addMessage(makeMessage({ id: USER_ID, role: 'user', content: asked, createdAt: chat.nextTime() }))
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
