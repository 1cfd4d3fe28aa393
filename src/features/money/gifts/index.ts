import type { PendingGift } from '@/shared/gifts'
import { loadOrTell } from '@/ui/feedback'
import type { GiftReceiver } from './GiftSheet'

export { GiftDeliveryCard, GiftOptionTile, GiftSentCard } from './cards'
export { GiftTicker } from './GiftTicker'
export { settleGifts } from './giftChoice'
export { giftImageUrl } from './giftPicture'

/**
 * Lets the user choose and pay a gift. Answers it while its request still runs; nothing when none was sent. What was
 * written to a gift that failed stands there again at the next opening.
 */
export async function openGiftSheet(receiver: GiftReceiver): Promise<PendingGift | undefined> {
  const sheet = await loadOrTell(() => import('./GiftSheet'))
  return sheet?.openGiftSheet(receiver)
}
