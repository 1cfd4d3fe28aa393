import { stateHolder } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { session } from '@/core/session'
import { type AiPricing, fallbackPricing, parseAiPricing } from './aiPricing'
import { fetchPricing } from './api'

export * from './aiPricing'

/** The prices in force; the usual ones until they have been loaded. */
export const aiPricing = stateHolder<AiPricing>(fallbackPricing)

/** Free turns are each user's own: nobody is promised those of the last one. */
session.onUserChange(aiPricing.reset)

/** Never fails: the last known prices then stay. */
export async function loadBillingConfig(): Promise<void> {
  const user = session.generation()
  try {
    const data = await fetchPricing()
    if (asJsonObject(data) && user === session.generation()) aiPricing.set(parseAiPricing(data))
  } catch (error) {
    console.debug('加载聊天计费配置失败:', error)
  }
}
