/*
 * Draws a voice message as a button, a row of bars and an estimated duration, with the text in a
 * fold below. It holds no state: `MessageRow` passes in whether the voice is read, loading or
 * playing, and handles the tap.
 */
import type { CSSProperties } from 'react'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import type { BubbleProps } from './bubble'
import { BubbleFrame } from './TextBubble'
import styles from './VoiceBubble.module.css'

/**
 * Bar heights in pixels. During playback each bar takes the height three places further on: the
 * first goes from 8 to 12, and the last wraps around to index 14 % 12 = 2 and gets 21. The pace
 * rises from 180ms at the first bar to 378ms at the last.
 */
const BARS = [8, 14, 21, 12, 18, 25, 15, 22, 11, 19, 14, 8]

/** Estimates the duration from the text, because the speech is only made when the user plays it. */
const guessSeconds = (text: string): number => Math.min(60, Math.max(1, Math.ceil(Array.from(text).length / 4)))

interface VoiceState {
  /** The text is shown below the bubble. */
  isRead: boolean
  /**
   * Takes precedence over `isPlaying` for the symbol: the spinner is shown even if both are true.
   */
  isLoading: boolean
  isPlaying: boolean
}

export function VoiceBubble({ isRead, isLoading, isPlaying, ...bubble }: BubbleProps & VoiceState) {
  // The duration is guessed from this text at four characters a second: 10 characters give 2.5,
  // rounded up to 3. Empty text still counts as 1 second, and 300 characters give 75, which is
  // capped at 60.
  const { content, isMine } = bubble.message
  return (
    <div className={styles.voice} data-mine={isMine ? '' : undefined} data-playing={isPlaying ? '' : undefined}>
      <BubbleFrame {...bubble}>
        <div className={styles.line}>
          <span className={styles.button}>
            {isLoading ? (
              <Spinner size={20} color="currentColor" />
            ) : (
              <Icon name={isPlaying ? 'graphic_eq' : 'play_arrow'} size={24} />
            )}
          </span>
          <span className={styles.bars} aria-hidden="true">
            {BARS.map((_, index) => (
              <i
                // biome-ignore lint/suspicious/noArrayIndexKey: a bar is its index
                key={index}
                style={
                  {
                    '--height': `${BARS[(index + (isPlaying ? 3 : 0)) % BARS.length]}px`,
                    '--pace': `${180 + 18 * index}ms`,
                  } as CSSProperties
                }
              />
            ))}
          </span>
          <span className={styles.seconds}>{guessSeconds(content)}"</span>
        </div>
      </BubbleFrame>
      <div className={styles.room} data-open={isRead ? '' : undefined} inert={!isRead}>
        <p className={styles.words}>{content}</p>
      </div>
    </div>
  )
}
