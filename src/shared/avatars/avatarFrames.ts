import { textOf } from '@/core/json'

/** Frames whose still picture is part of the app. All others come with a URL. */
const SHIPPED_FRAMES = new Set([
  'strawberry_ribbon',
  'cloud_starlight',
  'sakura_pearl',
  'candy_neon',
  'moon_ribbon',
  'ocean_soda',
  'cat_paw_milk',
  'crystal_butterfly',
  'celestial_lace',
  'cherry_soda',
  'winter_bell',
  'velvet_crown',
  'cyber_heart',
  'lucky_clover',
  'title_daily_champion',
  'title_daily_runner_up',
  'title_daily_third_place',
  'title_recharge_champion',
  'title_recharge_runner_up',
  'title_recharge_third_place',
])

/** The path of the frame's picture in the app's own files, or an empty text if it isn't there. */
export function frameAssetPath(frameId: string | undefined): string {
  const id = textOf(frameId).trim()
  if (id.startsWith('assets/')) return id
  return SHIPPED_FRAMES.has(id) ? `assets/images/avatar_frames/${id.replaceAll('_', '-')}.webp` : ''
}

export const hasAvatarFrame = (frameId: string | undefined, frameUrl: string | undefined): boolean =>
  textOf(frameUrl).trim() !== '' || frameAssetPath(frameId) !== ''
