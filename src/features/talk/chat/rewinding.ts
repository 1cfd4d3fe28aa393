import { stateHolder } from '@/core/holders'
import { changeConversation } from '@/shared/conversationChanges'
import { changeSurely, UnclearAnswerError } from '@/shared/outbox'
import { showToast } from '@/ui/feedback'
import { showConfirmSheet } from '@/ui/sheets'
import { fetchMessageList, rewindChat } from './api'
import type { ChatStore } from './chatStore'
import type { ChatHistory } from './history'
import { type ChatMessage, parseHistory } from './records/message'
import type { SentMessages } from './sentMessages'
import { mergeTimeline } from './timeline'

/** Tells the user the outcome, even after leaving the chat. */
function tellOutcome(isDone: boolean, isCertain: boolean) {
  if (isDone) showToast('回溯成功。记忆不会随回溯删除，如需修改可到「记忆与总结」里编辑', { long: true })
  else showToast(isCertain ? '回溯失败' : '没有收到回溯的结果，请打开聊天确认')
}

/** Takes a chat back to an earlier reply. */
export function createRewinding(chat: ChatStore, history: ChatHistory, sent: SentMessages) {
  const { agentId, state, page } = chat
  const rewinding = stateHolder(false)
  const isFree = () => page.alive && !state.get().busy

  function cutTimeline({ id }: ChatMessage): boolean {
    const place = state.get().messages.findIndex((message) => message.id === id)
    if (place < 0) return false
    // The service doesn't delete the results of commands.
    const messages = state.get().messages.filter(({ kind }, index) => index >= place || kind === 'commandResult')
    // Messages that never reached the service are only deleted here.
    sent.forget(state.get().messages.slice(0, place))
    state.patch({ messages })
    return true
  }

  /** Asks the service whether this message is the newest now. */
  const isNewest = async ({ id }: ChatMessage): Promise<boolean> =>
    mergeTimeline(parseHistory(await fetchMessageList(agentId)))[0]?.id === id

  async function rewindTo(reply: ChatMessage): Promise<void> {
    if (reply.role !== 'ai' || !isFree()) return
    const isConfirmed = await showConfirmSheet({
      title: '回溯到这条回复',
      message: '将删除这条回复之后的所有消息，删除后不可恢复。记忆不会随回溯删除。',
      confirmLabel: '确认回溯',
      icon: 'history',
      confirmTestId: 'chat-rewind-confirm',
    })
    if (!isConfirmed || !isFree()) return
    chat.setBusy(true)
    rewinding.set(true)
    let isDone = false
    let isCertain = true
    try {
      await changeSurely(
        () => changeConversation(agentId, page, () => rewindChat(agentId, reply.id)),
        () => isNewest(reply),
      )
      isDone = true
    } catch (error) {
      isCertain = !(error instanceof UnclearAnswerError)
      console.debug('回溯失败:', error)
    }
    if (!page.alive) return tellOutcome(isDone, isCertain)
    // A reload may have removed the reply meanwhile.
    const isCut = isDone && cutTimeline(reply)
    rewinding.set(false)
    chat.setBusy(false)
    // Gifts stay given. Only the service knows which of them still belong to the conversation.
    const reloading = isDone && history.reloadMessages().catch((error) => console.debug('回溯后刷新失败:', error))
    if (!isCut) await reloading
    tellOutcome(isDone, isCertain)
  }

  return { rewinding, rewindTo }
}
