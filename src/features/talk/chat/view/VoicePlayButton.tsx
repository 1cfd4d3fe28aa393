import type { MouseEvent } from 'react'
import { useHolder, type Watchable } from '@/core/holders'
import { EqualizerBars } from '@/ui/EqualizerBars'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import type { ReadAloudState } from '../readAloud'
import styles from './VoicePlayButton.module.css'

interface VoicePlayButtonProps {
  messageId: string
  readingAloud: Watchable<ReadAloudState>
  onTap: () => void
}

const LABELS = { idle: '播放语音', loading: '加载中', playing: '播放中' }

export function VoicePlayButton({ messageId, readingAloud, onTap }: VoicePlayButtonProps) {
  const phase = useHolder(readingAloud, (state) => (state.messageId === messageId ? state.phase : 'idle'))
  const tap = (event: MouseEvent) => {
    // otherwise the tap would also show the message's time
    event.stopPropagation()
    onTap()
  }
  return (
    <button
      type="button"
      className={styles.button}
      data-playing={phase === 'playing' ? '' : undefined}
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
    </button>
  )
}
