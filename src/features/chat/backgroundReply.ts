import { textOf } from '@/core/json'
import { noticeCounts } from '@/features/notices'
import { showInAppBanner } from '@/ui/feedback'
import { fetchPendingReply } from './api'
import type { ChatHistory } from './history'
import type { OpenedChat } from './openedChat'
import { makeMessage } from './records/message'
import { holdsUserText } from './timeline'
import type { UnsentMessages } from './unsentMessages'

const USER_ID = 'pending_background_user'
const TYPING_ID = 'pending_background_typing'
const POLL_MS = 3000
/** About ten minutes: then the chat is free again, whatever the service still does. */
const MOST_POLLS = 200

/** A reply that the service was still writing when the user left: waits for its end, then shows it. */
export function createBackgroundReply(chat: OpenedChat, history: ChatHistory, unsent: UnsentMessages) {
  const { agentId, state, page } = chat
  let waitingFor: { text: string } | undefined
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
    if (isLast || (answer && answer.pending !== true)) await finish(mine.text, isLast)
    else schedule()
  }

  async function finish(text: string, gaveUp: boolean) {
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
    // After giving up nobody knows what became of the reply, nor what it has cost.
    if (gaveUp) return
    if (text && !holdsUserText(state.get().messages, text)) {
      chat.returnText(text)
      void unsent.forget(text)
      showInAppBanner({ title: '上一条没有回复成功', message: '没有扣能量，内容已放回输入框，可以再发一次' })
    }
    void unsent.recover()
  }

  return {
    /** Asked once the chat has been loaded, and while the fate of a message is unknown. */
    async checkBackgroundReply(): Promise<void> {
      const isLatest = page.latest('pending reply')
      const answer = await askPending()
      if (!answer || waitingFor || !isLatest()) return
      if (state.get().status !== 'success' || state.get().busy) return
      if (answer.pending !== true) return unsent.recover()
      const text = textOf(answer.content).trim()
      waitingFor = { text }
      polls = 0
      if (text) void unsent.takeBack(text)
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
