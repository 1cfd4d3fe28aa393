import { stateHolder } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { session } from '@/core/session'
import { type AiPricing, fallbackPricing, parseAiPricing } from './aiPricing'
import { fetchPricing } from './api'

export * from './aiPricing'

/** The current prices, or the defaults until they have been loaded. */
export const aiPricing = stateHolder<AiPricing>(fallbackPricing)

/** Free turns belong to one user, so the next one must not see them. */
session.onUserChange(aiPricing.reset)

/** Loads the current prices. Returns false if that fails; the last ones then stay. Never rejects. */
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
