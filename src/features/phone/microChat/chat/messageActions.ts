import { haptic } from '@/platform/phone'
import { changeConversation } from '@/shared/conversationChanges'
import { fetchChatMessages } from '@/shared/microChat/api'
import { editMessage } from '@/shared/microChat/editMessage'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { isSelectable } from '@/shared/microChat/records/messageKinds'
import { readMicroChatMessages } from '@/shared/microChat/records/messageList'
import { messageWords } from '@/shared/microChat/records/messageWords'
import { chatRoad, conversationKeyOf } from '@/shared/microChat/roads'
import { changeSurely, removeSurely } from '@/shared/outbox'
import { reportMessage } from '@/shared/report/messageReport'
import { copyMessage } from '@/shared/talk/copyMessage'
import { showToast, tellFailure } from '@/ui/feedback'
import { showConfirmSheet } from '@/ui/sheets'
import { deleteMessage, rollBackTo, updateMessage } from './api'
import { isUnsent, type MessageAction } from './messageMenu'
import type { MicroChat } from './microChat'

function select({ selection, closePanels, view }: MicroChat, message: MicroChatMessage) {
  if (!isSelectable(message) || selection.ids.get().has(message.id)) return
  view().blurInput()
  closePanels()
  selection.toggle(message.id)
  haptic('selection')
}

const edit = ({ agentId, conversation }: MicroChat, message: MicroChatMessage) =>
  editMessage(conversation, message, (text) => updateMessage(agentId, message.id, text))

const confirmLossOfCoins = () =>
  showConfirmSheet({ title: '这笔转账还没领取', message: '删除这条消息后，就领不到这些虚拟币了。' })

async function remove({ agentId, conversation }: MicroChat, { id, isMine, transfer }: MicroChatMessage) {
  const isUnclaimed = !isMine && transfer?.status?.toUpperCase() === 'WAITING'
  if (isUnclaimed && !(await confirmLossOfCoins())) return
  if (!conversation.discard(id)) {
    try {
      await removeSurely((messageId) => deleteMessage(agentId, messageId))(id)
    } catch (error) {
      return tellFailure(error, '删除消息失败', showToast)
    }
    conversation.revise(id, () => undefined)
  }
  showToast('已删除')
}

/** Hides the message only on this device, until the chat is loaded again: the service and the agent still know it. */
const recall = ({ conversation }: MicroChat, { id }: MicroChatMessage) =>
  conversation.revise(
    id,
    ({ createTime }) => ({
      id: `${id}_recalled`,
      content: '你撤回了一条消息',
      isMine: true,
      messageType: 'TEXT',
      isSystemLike: true,
      createTime,
      hesitant: false,
    }),
    true,
  )

async function rollBack({ agentId, conversation, selection }: MicroChat, { id, content }: MicroChatMessage) {
  const messages = conversation.state.get().messages.filter((message) => !isUnsent(message))
  const later = messages.length - 1 - messages.findIndex((message) => message.id === id)
  if (later === 0 || later === messages.length) return showToast('这已经是最后一条消息')
  const isConfirmed = await showConfirmSheet({
    title: '回溯到这条回复',
    quote: content,
    message: `将保留这条回复，并永久删除其后的 ${later} 条聊天记录。已经完成的转账、代付、购买和收货结果不会被撤销。`,
    confirmLabel: '确认回溯',
    icon: 'history',
    accent: '#8b63e2',
  })
  if (!isConfirmed) return
  selection.clear()
  // after a lost answer, the newest message shows whether the others were deleted
  const isNewest = async () => readMicroChatMessages(await fetchChatMessages(agentId)).at(-1)?.id === id && later
  try {
    const deleted = await changeSurely(
      () => changeConversation(conversationKeyOf(chatRoad, agentId), undefined, () => rollBackTo(agentId, id)),
      isNewest,
    )
    if (deleted < 1) showToast('没有需要删除的消息')
    else
      showToast(`已回溯并删除 ${deleted} 条后续消息。记忆不会随回溯删除，如需修改可到「记忆与总结」里编辑`, {
        long: true,
      })
  } catch (error) {
    tellFailure(error, '回溯失败', showToast)
  }
}

const ACTIONS: Readonly<Record<MessageAction, (chat: MicroChat, message: MicroChatMessage) => unknown>> = {
  select,
  copy: (_, message) => copyMessage(messageWords(message), { isAi: !message.isMine }),
  edit,
  recall,
  rollback: rollBack,
  delete: remove,
  report: ({ agentId, header }, { id }) =>
    reportMessage({ messageId: id, agentId, agentName: header.get().agentName, scene: 'SIM_SINGLE' }),
}

export const actOnMessage = (action: MessageAction, chat: MicroChat, message: MicroChatMessage): unknown =>
  ACTIONS[action](chat, message)
