import { haptic } from '@/platform/phone'
import { changeConversation } from '@/shared/conversationChanges'
import { isRefusal } from '@/shared/outbox'
import { showInAppBanner, showToast, tellFailure } from '@/ui/feedback'
import { confirmInDialog } from '@/ui/sheets'
import { deleteMessagesByUser, resetMessagesByUser } from './api'
import type { OpenArchive } from './archivePlace'
import type { ChatStore } from './chatStore'
import { hideCommandResults } from './commands'
import type { SentMessages } from './sentMessages'

const CLEARING = {
  async request({ agentId, state }: ChatStore, archive: OpenArchive, sent: SentMessages): Promise<void> {
    await deleteMessagesByUser(agentId)
    // Messages that never reached the service are only deleted here.
    sent.forget(state.get().messages)
    await hideCommandResults(agentId, archive)
  },
  title: '清空消息',
  message: '确认要清空当前聊天记录吗？该操作会删除全部消息，并重新加载聊天消息。',
  confirmLabel: '确认清空',
  done: { title: '清空成功', message: '当前聊天消息已清空' },
  failed: '清空失败',
}

const RESETTING: typeof CLEARING = {
  async request({ agentId }) {
    await resetMessagesByUser(agentId)
  },
  title: '重置消息',
  message: '确认要重置当前聊天吗？重置后当前消息会标记为不计入上下文，并重新加载聊天消息。',
  confirmLabel: '确认重置',
  done: { title: '重置成功', message: '当前聊天消息已标记为不计入上下文' },
  failed: '重置失败',
}

/** Clears a conversation: deletes its messages, or only makes the agent forget them. */
export function createClearing(
  chat: ChatStore,
  archive: OpenArchive,
  sent: SentMessages,
  loadChat: () => Promise<void>,
) {
  const { agentId, state, page } = chat

  /** A reply that is being written would arrive in the cleared conversation, so the user must wait for it. */
  function isFree(): boolean {
    if (!state.get().busy) return true
    showToast('请等当前回复完成后再试')
    return false
  }

  async function run({ request, title, message, confirmLabel, done, failed }: typeof CLEARING): Promise<void> {
    haptic('medium')
    chat.closePanels()
    if (!isFree()) return
    const isConfirmed = await confirmInDialog({
      title,
      message,
      yes: confirmLabel,
      destructive: true,
      yesTestId: 'chat-clear-confirm',
    })
    if (!isConfirmed || !page.alive || !isFree()) return
    chat.setBusy(true)
    // The user is told the outcome even after leaving the chat.
    try {
      await changeConversation(agentId, page, () => request(chat, archive, sent))
    } catch (error) {
      if (isRefusal(error)) {
        if (page.alive) chat.setBusy(false)
        tellFailure(error, '请稍后再试', (reason) =>
          showInAppBanner({ title: failed, message: reason, icon: 'error_outline' }),
        )
        return
      }
      // The service may have done it anyway, so load what it still has.
      if (page.alive) await loadChat()
      const isLoaded = page.alive && state.get().status === 'success'
      const advice = isLoaded ? '聊天已重新加载，请确认后再试' : '请检查网络，打开聊天确认后再试'
      showInAppBanner({ title: '没有收到结果', message: advice, icon: 'error_outline' })
      return
    }
    if (page.alive) await loadChat()
    showInAppBanner({ ...done, icon: 'check_circle' })
  }

  return { clearChat: () => run(CLEARING), resetChat: () => run(RESETTING) }
}
