import { apiErrorTextOr, hasCode } from '@/core/api'
import { showCoinsShortDialog } from '@/shared/coinShortage'
import {
  delistedMessage,
  findDelistedConversation,
  isAgentDelistedError,
  openDelistedChat,
} from '@/shared/delistedChats'
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { showToast, tellFailure } from '@/ui/feedback'
import type { ChatPartner } from './conversation/serverDraft'

const ENERGY_SHORT = 40201
const COINS_SHORT = 40204
/** Messages about internal errors of the service, which don't help the user. */
const INSIDES = /^(服务器内部错误$|请求失败)/

export interface OpenChat {
  readonly agentId: string
  readonly partnerOf: () => ChatPartner
  readonly isInFront: () => boolean
}

/**
 * Says why the service has refused a message. If the agent was taken down, it opens what is left of the chat. Groups
 * have no `chat`.
 */
export async function tellSendFailure(error: unknown, chat?: OpenChat): Promise<void> {
  if (chat && isAgentDelistedError(error)) {
    showToast(delistedMessage(error))
    const remains = await findDelistedConversation('DEZIV', chat.agentId, chat.partnerOf())
    if (chat.isInFront()) openDelistedChat(remains, { replace: true })
  } else if (hasCode(error, COINS_SHORT)) await showCoinsShortDialog(apiErrorTextOr(error, ''))
  else if (hasCode(error, ENERGY_SHORT)) await showEnergyShortageDialog(apiErrorTextOr(error, '能量不足'))
  else if (!chat && INSIDES.test(apiErrorTextOr(error, ''))) showToast('AI 服务暂时不可用，请重试')
  else tellFailure(error, '消息发送失败，请稍后重试', showToast)
}
