/*
 * Draws the button that reads a message aloud, with its current phase and price. The watched state
 * names a single message, so the buttons of all other messages map it to 'idle'. A tap is only
 * reported to the parent, and the new icon and label come back through that state.
 */
import type { MouseEvent } from 'react'
import { useHolder, type Watchable } from '@/core/holders'
import { readCardText } from '@/shared/messageText/cardText'
import { aiPricing, fallbackPricing, speechPrice } from '@/shared/pricing'
import { EqualizerBars } from '@/ui/EqualizerBars'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import type { ReadAloudState } from '../readAloud'
import type { ChatMessage } from '../records/message'
import styles from './VoicePlayButton.module.css'

interface VoicePlayButtonProps {
  message: ChatMessage
  readingAloud: Watchable<ReadAloudState>
  onTap: () => void
}

const LABELS = { idle: '播放语音', loading: '加载中', playing: '播放中' }

export function VoicePlayButton({ message, readingAloud, onTap }: VoicePlayButtonProps) {
  const { id, content, voiceUrl } = message
  const phase = useHolder(readingAloud, ({ messageId, phase }) => (messageId === id ? phase : 'idle'))
  // only the first time costs something
  const isFree = phase !== 'idle' || Boolean(voiceUrl)
  // A price of 0 is hidden. That also covers the time when only fallbackPricing is known, so no
  // provisional price is shown. It is compared by identity, so a copy of it would count as real
  // pricing.
  const price = useHolder(aiPricing, (pricing) =>
    isFree || pricing === fallbackPricing ? 0 : speechPrice(pricing, readCardText(content)),
  )
  const tap = (event: MouseEvent) => {
    // otherwise the tap would also show the message's time
    event.stopPropagation()
    onTap()
  }
  // Only loading disables the button. While playing it can still be tapped, and the parent decides
  // what that does.
  return (
    <button
      type="button"
      className={styles.button}
      aria-pressed={phase === 'playing'}
      data-testid="voice-play"
      disabled={phase === 'loading'}
      onClick={tap}
    >
      <span className={styles.mark}>
        {phase === 'idle' && <Icon name="volume_up" size={16} />}
        {phase === 'loading' && <Spinner size={16} color="currentColor" />}
        {phase === 'playing' && <EqualizerBars />}
      </span>
      {LABELS[phase]}
      {price > 0 && ` · ${price} 能量`}
    </button>
  )
}
