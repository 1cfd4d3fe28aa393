import { apiGet, envelopeCall } from '@/core/api'
import { appVersion, isVersionBelow } from '@/core/appVersion'
import { asyncHolder } from '@/core/holders'
import { type JsonObject, readObjectList, textOf } from '@/core/json'
import { isJumpUsable, type NoticeJump, parseNoticeJump } from './jump'

export interface HomeBanner {
  readonly id: string
  readonly imageUrl: string
  readonly jump: NoticeJump
  readonly minAppVersion: string
  /** Two banners without a picture are drawn by the app itself. */
  readonly isUserGuideCard: boolean
  readonly isFeatureWishesCard: boolean
}

export function parseHomeBanner(object: JsonObject): HomeBanner {
  const imageUrl = textOf(object.image_url).trim()
  const jump = parseNoticeJump(object)
  return {
    id: textOf(object.id),
    imageUrl,
    jump,
    minAppVersion: textOf(object.min_app_version).trim(),
    isUserGuideCard: imageUrl === '' && jump.value === '/userGuide',
    isFeatureWishesCard: imageUrl === '' && jump.value === '/featureWishes',
  }
}

export function isBannerShown({ jump, minAppVersion }: HomeBanner, version = appVersion): boolean {
  if (minAppVersion && version && isVersionBelow(version, minAppVersion)) return false
  return jump.kind === 'none' || isJumpUsable(jump)
}

const STALE_AFTER = 60_000

export function createHomeBanners(now = Date.now) {
  let lastLoadedAt = Number.NEGATIVE_INFINITY
  let lastGood: HomeBanner[] = []

  /** Never fails: banners that were shown stay when the service can't be reached. */
  const banners = asyncHolder(async () => {
    lastLoadedAt = now()
    try {
      const answer = await envelopeCall(apiGet('/model/banners'))
      lastGood = readObjectList(answer.success ? answer.data : [], parseHomeBanner).filter((each) =>
        isBannerShown(each),
      )
    } catch (error) {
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
