import { asyncHolder } from '@/core/holders'
import { fetchHomeBanners } from './api'
import { type HomeBanner, isBannerShown } from './homeBanner'

const STALE_AFTER = 60_000

export function createHomeBanners(now = Date.now) {
  let lastLoadedAt = Number.NEGATIVE_INFINITY
  let lastGood: HomeBanner[] = []

  /** Never rejects. If loading fails, the last banners stay. */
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
    /**
     * Call this when the user returns to the app. Reloads banners that are older than a minute, and returns whether it
     * does.
     */
    refreshIfDue(): boolean {
      if (now() - lastLoadedAt < STALE_AFTER) return false
      void banners.refresh()
      return true
    },
  }
}

export const homeBannersProvider = createHomeBanners()
