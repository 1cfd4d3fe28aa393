import { stateHolder } from '@/core/holders'
import { showToast } from '@/ui/feedback'
import { showConfirmSheet } from '@/ui/sheets'
import { rewindChat } from './api'
import type { ChatStore } from './chatStore'
import type { ChatHistory } from './history'
import type { ChatMessage } from './records/message'

/** Takes a chat back to an earlier reply. */
export function createRewinding(chat: ChatStore, history: ChatHistory) {
  const { agentId, state, page } = chat
  const rewinding = stateHolder(false)
  const isFree = () => page.alive && !state.get().busy

  function cutTimeline({ id }: ChatMessage): boolean {
    const place = state.get().messages.findIndex((message) => message.id === id)
    if (place < 0) return false
    const messages = state.get().messages.slice(place)
    state.patch({ messages })
    return true
  }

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
    let isCut = false
    try {
      await rewindChat(agentId, reply.id)
      isDone = true
      isCut = cutTimeline(reply)
    } catch (error) {
      console.debug('回溯失败:', error)
    }
    rewinding.set(false)
    if (!page.alive) return
    chat.setBusy(false)
    if (isDone) showToast('回溯成功。记忆不会随回溯删除，如需修改可到「记忆与总结」里编辑', { long: true })
    else showToast('回溯失败')
    // Only the service knows what is left: the answer may be lost, or the reply was reloaded away.
    if (!isCut) history.reloadMessages().catch((error) => console.debug('回溯后刷新失败:', error))
  }

  return { rewinding, rewindTo }
}
