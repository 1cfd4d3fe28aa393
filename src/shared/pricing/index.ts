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

/** Answers whether the prices are the service's own of this moment. It never fails: the last known ones then stay. */
export async function loadBillingConfig(): Promise<boolean> {
  const user = session.generation()
  try {
    const data = await fetchPricing()
    if (!asJsonObject(data) || user !== session.generation()) return false
    aiPricing.set(parseAiPricing(data))
    return true
  } catch (error) {
    console.debug('加载聊天计费配置失败:', error)
    return false
  }
}
