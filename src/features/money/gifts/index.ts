import type { PendingGift } from '@/shared/gifts'
import { loadOrTell } from '@/ui/feedback'
import type { GiftReceiver } from './GiftSheet'

export { GiftDeliveryCard, GiftOptionTile, GiftSentCard } from './cards'
export { GiftTicker } from './GiftTicker'
export { settleGifts } from './giftChoice'
export { giftImageUrl } from './giftPicture'

/**
 * Lets the user choose and pay a gift. Returns it while its request is still running, or undefined if none was sent. If
 * the gift fails, the next opening shows its message again.
 */
export async function openGiftSheet(receiver: GiftReceiver): Promise<PendingGift | undefined> {
  const sheet = await loadOrTell(() => import('./GiftSheet'))
  return sheet?.openGiftSheet(receiver)
}
