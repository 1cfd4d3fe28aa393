/*
 * Picks the card or bubble for a message from its type and, for several types, from whether its
 * content can be parsed. `MessageBubble` tries the special cards first and ends with a text
 * bubble. `isNoticeCard` repeats the parsing for reminders and app locks, because `MessageRow`
 * withholds touch handlers only from messages that really appear as such cards. The two functions
 * have to be changed together.
 */
import { ReminderCard } from '@/features/talk/companion'
import { AppLockedCard, AppUnlockedCard, parseLockTarget, parseUnlockTarget } from '@/shared/appLock'
import { isRomanceKind, type MicroChatMessage } from '@/shared/microChat/records/message'
import { isStickerMessage } from '@/shared/microChat/records/messageKinds'
import { messageWords } from '@/shared/microChat/records/messageWords'
import { parseReminderEntry } from '@/shared/records/reminder'
import { StoreCard } from '@/shared/sharedRecord/StoreCard'
import type { BubbleProps } from './bubbles/bubble'
import { ImageBubble } from './bubbles/ImageBubble'
import { StickerBubble } from './bubbles/StickerBubble'
import { TextBubble } from './bubbles/TextBubble'
import { CheckInCard } from './cards/CheckInCard'
import { RomanceCard } from './cards/RomanceCard'
import { TransferCard, TransferReceiptCard } from './cards/TransferCards'

/** Whether a message only tells what the agent has set on the phone. Such a card doesn't react to touch. */
export function isNoticeCard({ messageType, content }: MicroChatMessage): boolean {
  // A reminder that can't be parsed is no notice: `MessageBubble` shows it as text, and the text
  // has to keep its touch handlers.
  if (messageType === 'REMINDER') return parseReminderEntry(content) !== undefined
  // Tests for a truthy name, like the `APP_LOCK` case below, so that an empty name counts as
  // unreadable in both places.
  if (messageType === 'APP_LOCK') return Boolean(parseLockTarget(content))
  return messageType === 'APP_UNLOCK' && parseUnlockTarget(content) !== undefined
}

/** Shows a message according to its type. Messages of unknown types or with unreadable content are shown as text. */
export function MessageBubble(bubble: BubbleProps) {
  const { message, partnerName } = bubble
  const { messageType, content, storeCard } = message
  // Decided by the type alone, before the content of the message is looked at.
  if (isRomanceKind(messageType)) return <RomanceCard message={message} />
  switch (messageType) {
    case 'IMAGE':
      return <ImageBubble message={message} />
    case 'CHECK_IN_REQUEST':
      return <CheckInCard mode={content} />
    case 'STORE_GIFT':
    case 'STORE_PAYMENT_REQUEST':
      // Without its store card the message leaves the switch, passes the checks below it and can
      // end as text.
      if (storeCard)
        return <StoreCard card={storeCard} isPaymentRequest={messageType === 'STORE_PAYMENT_REQUEST'} isInChat />
      break
    case 'REMINDER': {
      const reminder = parseReminderEntry(content)
      if (reminder) return <ReminderCard reminder={reminder} />
      // Unreadable content must not run into the next case, which would try to parse it as a lock
      // target.
      break
    }
    case 'APP_LOCK': {
      const appName = parseLockTarget(content)
      if (appName) return <AppLockedCard appName={appName} partnerName={partnerName} />
      break
    }
    case 'APP_UNLOCK': {
      const app = parseUnlockTarget(content)
      if (app) return <AppUnlockedCard appName={app.appName} />
    }
  }
  // This check takes the whole message and not just its type, so it can't be a case of the switch.
  if (isStickerMessage(message)) return <StickerBubble message={message} />
  if (messageType === 'TRANSFER') return <TransferCard message={message} />
  // The underscore keeps plain `TRANSFER` out. Any other type with this prefix gets the receipt
  // card, even one that isn't listed anywhere here.
  if (messageType.startsWith('TRANSFER_')) return <TransferReceiptCard message={message} />
  // `TextBubble` falls back to the message's content if `messageWords` yields an empty text.
  return <TextBubble {...bubble} text={messageWords(message)} />
}
