/*
 * Draws one archived message, either as a note if nobody spoke it or as a bubble of the user or
 * the agent. Sticker, picture and text are checked separately, so a picture with a caption shows
 * both.
 */
import { memo } from 'react'
import { parseTime } from '@/core/chinaTime'
import { RecordMessage, RecordNote } from '@/features/talk/conversations'
import { haptic } from '@/platform/phone'
import { copyMessage } from '@/shared/talk/copyMessage'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { useLongPress } from '@/ui/useLongPress'
import { StickerPicture } from '../stickers/StickerPicture'
import styles from './ArchiveMessagesPage.module.css'
import type { ArchivedMessage } from './archive'

interface ArchivedMessageBubbleProps {
  message: ArchivedMessage
  agentName: string
}

/** A message of an archive. A long press copies its text. */
export const ArchivedMessageBubble = memo(function ArchivedMessageBubble(props: ArchivedMessageBubbleProps) {
  const { from, text, time, sticker, imageUrl } = props.message
  // The hook has to run before the early return for notes, because React needs the same hooks in
  // the same order on each render. Notes aren't given `touch`.
  const touch = useLongPress(() => {
    // The text is empty for a sticker or a picture without a caption, so there is nothing to copy.
    if (!text) return
    haptic()
    void copyMessage(text, { isAi: from === 'agent' })
  })
  if (from === 'nobody') return <RecordNote text={text} />
  return (
    <RecordMessage
      speaker={from === 'user' ? '我' : props.agentName || 'ta'}
      time={parseTime(time)}
      isMine={from === 'user'}
      isAi={from === 'agent'}
      touch={touch}
    >
      {sticker && (
        <span className={styles.sticker}>
          <StickerPicture id={sticker.id} src={sticker.thumbnailUrl || sticker.imageUrl} name={sticker.name} />
        </span>
      )}
      {imageUrl && (
        <span className={styles.picture}>
          <CachedImageView src={imageUrl} width={160} height={160} />
        </span>
      )}
      {text && <span className={styles.caption}>{text}</span>}
    </RecordMessage>
  )
})
