import { stateHolder } from '@/core/holders'
import { isRefusal } from '@/shared/outbox'
import { showToast } from '@/ui/feedback'
import { showConfirmSheet } from '@/ui/sheets'
import { rewindChat } from './api'
import type { ChatStore } from './chatStore'
import type { ChatHistory } from './history'
import type { ChatMessage } from './records/message'
import type { SentMessages } from './sentMessages'

/** Takes a chat back to an earlier reply. */
export function createRewinding(chat: ChatStore, history: ChatHistory, sent: SentMessages) {
  const { agentId, state, page } = chat
  const rewinding = stateHolder(false)
  const isFree = () => page.alive && !state.get().busy

  function cutTimeline({ id }: ChatMessage): boolean {
    const place = state.get().messages.findIndex((message) => message.id === id)
    if (place < 0) return false
    const messages = state.get().messages.slice(place)
    state.patch({ messages })
    // What the service never had was not deleted either.
    sent.follow()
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
    const failure = await rewindChat(agentId, reply.id).then(
      () => undefined,
      (error: unknown) => error ?? new Error(),
    )
    rewinding.set(false)
    if (!page.alive) return
    const isCut = !failure && cutTimeline(reply)
    chat.setBusy(false)
    // Only the service knows what is left: the answer may be lost, or the reply was reloaded away.
    const isKnown = isCut || (await reload())
    if (!page.alive) return
    if (!failure || (isKnown && !isRefusal(failure) && isNewest(reply)))
      showToast('回溯成功。记忆不会随回溯删除，如需修改可到「记忆与总结」里编辑', { long: true })
    else showToast(isKnown || isRefusal(failure) ? '回溯失败' : '网络不稳定，不知道回溯是否成功，请稍后再看')
  }

  const reload = () =>
    history.reloadMessages().then(
      () => true,
      (error) => {
        console.debug('回溯后刷新失败:', error)
        return false
      },
    )

  /** Among those that the service has. */
  const isNewest = ({ id }: ChatMessage) => state.get().messages.find(({ sequence }) => sequence > 0)?.id === id

  return { rewinding, rewindTo }
}
