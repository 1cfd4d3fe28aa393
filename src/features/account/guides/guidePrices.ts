import { ApiException } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { fetchStoreProducts, type StoreProduct } from '@/features/money/store'
import { type AiPricing, fallbackPricing, parseAiPricing } from '@/shared/pricing'
import { fetchPricing } from '@/shared/pricing/api'
import { fetchModelPrices, type ModelPriceEntry } from './api'

export interface GuidePrices {
  readonly pricing: AiPricing
  readonly models: readonly ModelPriceEntry[]
  readonly products: readonly StoreProduct[]
  readonly loading: boolean
  /** At least one of the three requests has failed. */
  readonly partlyFailed: boolean
  /** Everything that failed was loaded before, and still shows the old prices. */
  readonly keepsEarlier: boolean
}

async function loadPricing(): Promise<AiPricing> {
  const data = asJsonObject(await fetchPricing())
  if (!data) throw new ApiException('价格格式异常')
  return parseAiPricing(data)
}

/** Returns undefined after a failure, so that this part of the list stays as it is. */
const orNothing = <T>(answer: Promise<T>): Promise<T | undefined> =>
  answer.catch((error) => {
    console.debug('价格加载失败:', error)
    return undefined
  })

export function createGuidePrices() {
  const state = stateHolder<GuidePrices>({
    pricing: fallbackPricing,
    models: [],
    products: [],
    loading: true,
    partlyFailed: false,
    keepsEarlier: false,
  })
  const arrived = [false, false, false]
  let running: Promise<void> | undefined

  async function loadAll() {
    state.patch({ loading: true })
    const [pricing, models, products] = await Promise.all([
      orNothing(loadPricing()),
      orNothing(fetchModelPrices()),
      orNothing(fetchStoreProducts()),
    ])
    const answers = [pricing, models, products]
    for (const [index, answer] of answers.entries()) arrived[index] ||= answer !== undefined
    state.set((before) => ({
      pricing: pricing ?? before.pricing,
      models: models ?? before.models,
      products: products?.filter(({ name }) => name !== '') ?? before.products,
      loading: false,
      partlyFailed: answers.includes(undefined),
      keepsEarlier: !arrived.includes(false),
    }))
  }
  return {
    state: state as Watchable<GuidePrices>,
    /** If a load is already running, waits for it. */
    load(): Promise<void> {
      running ??= loadAll().finally(() => {
        running = undefined
      })
      return running
    },
  }
}
