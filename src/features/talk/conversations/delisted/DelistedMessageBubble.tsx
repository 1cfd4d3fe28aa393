/*
 * Draws one old message, as a note if it comes from the system and as a bubble otherwise. It is
 * memoized, so a redraw of the list skips bubbles whose message and speaker are the same.
 */
import { memo } from 'react'
import { haptic } from '@/platform/phone'
import { copyMessage } from '@/shared/talk/copyMessage'
import { useLongPress } from '@/ui/useLongPress'
import { RecordMessage, RecordNote } from '../records/RecordMessage'
import type { ReaderMessage } from './delistedReader'

/** A message in a chat whose agent was taken down. A long press copies it. */
export const DelistedMessageBubble = memo(function DelistedMessageBubble(props: {
  message: ReaderMessage
  speaker: string
}) {
  const { message, speaker } = props
  const { id, from, text, createdAt, hasReset } = message
  const touch = useLongPress(() => {
    haptic()
    // Copies the message's text without the reset mark, which is only added when drawing.
    void copyMessage(text, { isAi: from === 'agent' })
  })
  const testId = `delisted-msg-${id}`
  // Must stay below the hook, because React needs the same hooks on each draw.
  if (from === 'system') return <RecordNote text={text} testId={testId} />
  return (
    <RecordMessage
      speaker={speaker}
      time={createdAt}
      isMine={from === 'user'}
      isAi={from === 'agent'}
      isReset={hasReset}
      touch={touch}
      testId={testId}
    >
      {text}
      {hasReset && '（已重置）'}
    </RecordMessage>
  )
})
