/*
 * Turns a banner record into a HomeBanner and decides whether this app can show it. Parsing keeps
 * unusable banners; isBannerShown filters them afterwards.
 */
import { appVersion, isVersionBelow } from '@/core/appVersion'
import { type JsonObject, textOf } from '@/core/json'
import { isJumpUsable, type NoticeJump, parseNoticeJump } from './jump'

export interface HomeBanner {
  readonly id: string
  readonly imageUrl: string
  readonly jump: NoticeJump
  readonly minAppVersion: string
  /** The app draws these two banners itself, because they have no picture. */
  readonly isUserGuideCard: boolean
  readonly isFeatureWishesCard: boolean
}

export function parseHomeBanner(object: JsonObject): HomeBanner {
  // Trimmed before the comparisons below, so an address of mere spaces counts as no picture.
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
  // An unknown jump type is parsed as `none`, so that banner still appears, but a route that the
  // app doesn't list hides its banner.
  return jump.kind === 'none' || isJumpUsable(jump)
}
