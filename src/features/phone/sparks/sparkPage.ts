import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { fetchChatSpark } from '@/shared/microChat/api'
import { showToast, tellFailure } from '@/ui/feedback'

export function createSparkPage(page: Page, agentId: string) {
  const spark = asyncHolder(async () => (await fetchChatSpark(agentId)).spark)
  /** The flame flares up whenever this number changes. */
  const flares = stateHolder(0)
  const flare = () => flares.set((count) => count + 1)
  return {
    spark,
    flares: flares as Watchable<number>,
    flare,
    async refresh(): Promise<void> {
      await spark.refresh()
      const { error, value } = spark.state.get()
      if (!error) flare()
      // if there is nothing to show, the page itself reports the failure
      else if (value && page.alive) tellFailure(error, '火花信息加载失败', showToast)
    },
  }
}
