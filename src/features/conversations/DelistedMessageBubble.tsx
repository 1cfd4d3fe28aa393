/*
 * Draws system text as a note and other messages as a row under their speaker's name, with copying
 * on a long press.
 */
import { memo } from 'react'
import { copyText } from '@/platform/clipboard'
import { haptic } from '@/platform/phone'
import { showToast } from '@/ui/feedback'
import { markAiGenerated } from '@/ui/text/markAiGenerated'
import { useLongPress } from '@/ui/useLongPress'
import type { ReaderMessage } from './delistedReader'
import { RecordMessage, RecordNote } from './RecordMessage'

/** One message of a chat whose agent is gone. Resting on it copies it. */
export const DelistedMessageBubble = memo(function DelistedMessageBubble(props: {
  message: ReaderMessage
  speaker: string
}) {
  const { message, speaker } = props
  const { id, from, text, createdAt, hasReset } = message
  // Called before the return for system notes, because React hooks must run on every render; notes
  // just don't use it.
  const touch = useLongPress(async () => {
    haptic()
    // Agent text is marked as AI-generated in the copy, the user's own isn't; the reset suffix is
    // left out.
    const isCopied = await copyText(from === 'agent' ? markAiGenerated(text) : text)
    showToast(isCopied ? '已复制' : '复制失败，请重试')
  })
  const testId = `delisted-msg-${id}`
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
