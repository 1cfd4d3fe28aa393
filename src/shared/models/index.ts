import { stateHolder } from '@/core/holders'
import { session } from '@/core/session'
import { fetchChatModels } from './api'
import type { ChatModel } from './chatModel'

export {
  type ChatModel,
  chooseModel,
  isModelAvailable,
  parseChatModel,
  type ServiceStatus,
  THINKING_MODELS,
} from './chatModel'

export { formatTokenPrices, type TokenPrices } from './tokenPrices'

/** The models that can answer now. */
export const chatModels = stateHolder<readonly ChatModel[]>([])
export const chatModelsStatus = stateHolder<'loading' | 'success' | 'error'>('loading')

let newest = 0

/** Never rejects. The last list stays in use while a new one loads, and if that fails. */
export async function loadChatModels(): Promise<void> {
  const mine = ++newest
  if (chatModels.get().length === 0) chatModelsStatus.set('loading')
  try {
    const models = await fetchChatModels()
    if (mine !== newest) return
    chatModels.set(models)
    chatModelsStatus.set('success')
  } catch (error) {
    if (mine !== newest) return
    chatModelsStatus.set('error')
    console.debug('刷新普通聊天模型状态失败:', error)
  }
}

/** Another user may have access to other models. */
session.onUserChange(() => {
  newest++
  for (const holder of [chatModels, chatModelsStatus]) holder.reset()
})
