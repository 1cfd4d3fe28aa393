import { asyncHolder } from '@/core/holders'
import { fetchHomeBanners } from './api'
import { type HomeBanner, isBannerShown } from './homeBanner'

const STALE_AFTER = 60_000

export function createHomeBanners(now = Date.now) {
  let lastLoadedAt = Number.NEGATIVE_INFINITY
  let lastGood: HomeBanner[] = []

  /** Never fails: banners that were shown stay when the service can't be reached. */
  const banners = asyncHolder(async () => {
    lastLoadedAt = now()
    try {
      lastGood = (await fetchHomeBanners()).filter((banner) => isBannerShown(banner))
    } catch (error) {
      lastLoadedAt = Number.NEGATIVE_INFINITY
      console.debug('轮播图加载失败:', error)
    }
    return lastGood
  })
  return {
    ...banners,
    /** For each return to the app: loads anew when the last time is a minute ago. Answers whether it does. */
    refreshIfDue(): boolean {
      if (now() - lastLoadedAt < STALE_AFTER) return false
      void banners.refresh()
      return true
    },
  }
}

export const homeBannersProvider = createHomeBanners()
