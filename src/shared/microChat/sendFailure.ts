import { apiErrorTextOr, hasCode } from '@/core/api'
import {
  delistedMessage,
  findDelistedConversation,
  isAgentDelistedError,
  openDelistedChat,
} from '@/shared/delistedChats'
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { showToast, tellFailure } from '@/ui/feedback'

const ENERGY_SHORT = 40201

/** Says why the service didn't take a message. A chat whose agent was taken down gives way to what can be read of it. */
export async function tellSendFailure(error: unknown, agentId?: string): Promise<void> {
  if (agentId && isAgentDelistedError(error)) {
    showToast(delistedMessage(error))
    openDelistedChat(await findDelistedConversation('DEZIV', agentId), { replace: true })
  } else if (hasCode(error, ENERGY_SHORT)) await showEnergyShortageDialog(apiErrorTextOr(error, '能量不足'))
  else tellFailure(error, '消息发送失败，请稍后重试', showToast)
}
