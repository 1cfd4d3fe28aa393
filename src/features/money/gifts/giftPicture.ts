import { assetUrl } from '@/ui/assetUrl'

const KNOWN = ['heart-candy', 'wish-bottle', 'strawberry-cake', 'moon-bouquet', 'moon-music-box', 'starlight-crown']

/** Gifts that this version of the app doesn't know are shown as candy. */
export function giftImagePath(assetKey: string): string {
  const key = assetKey.trim().toLowerCase()
  return `assets/images/gifts/${KNOWN.includes(key) ? key : KNOWN[0]}.webp`
}

export const giftImageUrl = (assetKey: string): string | undefined => assetUrl(giftImagePath(assetKey))
