import { parseReminderEntry, ReminderCard } from '@/features/talk/companion'
import { AppLockedCard, AppUnlockedCard, parseLockTarget, parseUnlockTarget } from '@/shared/appLock'
import { isStickerMessage, messageSummaryText } from '@/shared/microChat/records/messageKinds'
import type { BubbleProps } from './bubbles/bubble'
import { ImageBubble } from './bubbles/ImageBubble'
import { StickerBubble } from './bubbles/StickerBubble'
import { TextBubble } from './bubbles/TextBubble'
import { VoiceBubble } from './bubbles/VoiceBubble'

interface MessageBubbleProps extends BubbleProps {
  isRead: boolean
}

/** A message by its kind. What isn't known, or doesn't read as what it should be, is shown as words. */
export function MessageBubble({ isRead, ...bubble }: MessageBubbleProps) {
  const { message, partnerName } = bubble
  const { messageType, content } = message
  switch (messageType) {
    case 'IMAGE':
      return <ImageBubble message={message} />
    case 'VOICE':
      return <VoiceBubble {...bubble} isRead={isRead} />
    case 'REMINDER': {
      const reminder = parseReminderEntry(content)
      if (reminder) return <ReminderCard reminder={reminder} />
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
  if (isStickerMessage(message)) return <StickerBubble message={message} />
  return <TextBubble {...bubble} text={content || messageSummaryText(message)} />
}
