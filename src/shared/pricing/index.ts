import { stateHolder } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { type AiPricing, fallbackPricing, parseAiPricing } from './aiPricing'
import { fetchPricing } from './api'

export * from './aiPricing'

/** The prices in force; the usual ones until they have been loaded. */
export const aiPricing = stateHolder<AiPricing>(fallbackPricing)

/** Never fails: the last known prices then stay. */
export async function loadBillingConfig(): Promise<void> {
  try {
    const data = await fetchPricing()
    if (asJsonObject(data)) aiPricing.set(parseAiPricing(data))
  } catch (error) {
    console.debug('加载聊天计费配置失败:', error)
  }
}
