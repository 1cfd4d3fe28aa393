import { asJsonObject, readOptionalInt, readText } from '@/core/json'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { showToast } from '@/ui/feedback'
import { transferCoins } from './deeds'
import type { MicroChat } from './microChat'

/** Asks how many coins the agent gets, and sends them. */
export async function startTransfer(chat: MicroChat): Promise<void> {
  const { agentId, header, openAside, page } = chat
  const { agentName, agentAvatar } = header.get()
  const place = { model_id: agentId, agent_name: agentName, avatar_url: agentAvatar }
  const order = asJsonObject(await openAside('/dezIVTransfer', place))
  if (order && page.alive) await transferCoins(chat, readOptionalInt(order.amount) ?? 0, readText(order.remark))
}

/** What has become of coins that were sent. There the user takes what the agent has sent. */
export async function openTransfer(chat: MicroChat, { id, transfer }: MicroChatMessage): Promise<void> {
  const { conversation, openAside, page, view } = chat
  if (!transfer?.id) return showToast('转账信息不存在')
  const result = asJsonObject(await openAside('/dezIVTransferDetail', { transfer_id: transfer.id }))
  if (!page.alive || result?.changed !== true) return
  conversation.revise(id, (message) =>
    message.messageType === 'TRANSFER' ? { ...message, transfer: { ...transfer, status: 'ACCEPTED' } } : message,
  )
  view().scrollToNewest()
  // brings the line that says so
  void conversation.load()
}
