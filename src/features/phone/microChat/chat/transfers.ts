import { hasCode } from '@/core/api'
import { asJsonObject, readText } from '@/core/json'
import { router } from '@/core/router'
import { type MicroChatMessage, readMicroChatMessage } from '@/shared/microChat/records/message'
import { hasFailed } from '@/shared/microChat/records/messageKinds'
import { tellSendFailure } from '@/shared/microChat/sendFailure'
import { microWallet } from '@/shared/microWallet'
import { showToast } from '@/ui/feedback'
import { sendTransfer } from './api'
import type { MicroChat } from './microChat'

const [ENERGY_SHORT, COINS_SHORT] = [40201, 40204]

/** Sends virtual coins to the agent, who accepts or returns them. */
async function transferCoins(
  { agentId, partnerOf, conversation, view, page }: MicroChat,
  amount: number,
  remark: string,
) {
  view().scrollToNewest()
  let entryId = ''
  try {
    await conversation.act({
      messageType: 'TRANSFER',
      key: `${amount.toFixed(2)}|${remark}`,
      shown: {
        content: remark,
        transfer: { id: undefined, amount, remark, status: 'WAITING', fromType: 'USER', toType: 'AGENT' },
      },
      request(requestId, line) {
        entryId = requestId
        return sendTransfer(agentId, requestId, amount, remark, line)
      },
    })
  } catch (error) {
    // nothing was transferred, so remove the message instead of offering to send it again
    if (hasCode(error, ENERGY_SHORT) || hasCode(error, COINS_SHORT)) conversation.discard(entryId)
    await tellSendFailure(error, { agentId, partnerOf, isInFront: page.isCurrent })
  } finally {
    void microWallet.refresh()
  }
}

const filling = new WeakSet<MicroChat>()

/** Asks the user for an amount and transfers it. */
export async function startTransfer(chat: MicroChat): Promise<void> {
  if (chat.conversation.state.get().isBusy || filling.has(chat)) return
  filling.add(chat)
  const { agentName, agentAvatar } = chat.header.get()
  const agent = { model_id: chat.agentId, agent_name: agentName, avatar_url: agentAvatar }
  const order = asJsonObject(await router.push('/dezIVTransfer', agent).finally(() => filling.delete(chat)))
  if (!order || !chat.page.alive) return
  const amount = Number(order.amount)
  if (!(amount > 0)) return showToast('转账金额不正确')
  await transferCoins(chat, amount, readText(order.remark))
}

const accepted = (message: MicroChatMessage): MicroChatMessage => ({
  ...message,
  transfer: message.transfer && { ...message.transfer, status: 'ACCEPTED' },
})

/** Shows the state of a transfer. If the agent has sent the coins, the user can accept them there. */
export async function openTransfer({ conversation, page, view, reload }: MicroChat, message: MicroChatMessage) {
  const id = message.transfer?.id?.trim()
  if (!id) return showToast(hasFailed(message) ? '这笔转账没有发出，可以再转一次' : '转账信息不存在')
  const result = asJsonObject(await router.push('/dezIVTransferDetail', { transfer_id: id }))
  if (!page.alive) return
  if (result?.changed === true) {
    for (const one of conversation.state.get().messages)
      if (one.messageType === 'TRANSFER' && one.transfer?.id === id) conversation.revise(one.id, accepted)
    const news = asJsonObject(result.message)
    if (news && Object.keys(news).length > 0) conversation.include([readMicroChatMessage(news)])
    view().scrollToNewest()
  }
  // even without a reported change: the answer may have got lost when the user accepted the coins, or they were
  // returned
  await reload()
}
