import type { Watchable } from '@/core/holders'
import { useHolder } from '@/core/holders'
import styles from './VoiceLevelMeter.module.css'

const BARS = Array.from({ length: 13 }, (_, place) => Math.abs(place - 6))
const clamp = (value: number, low: number) => Math.min(1, Math.max(low, value))

/** Bars that follow the user's voice. They don't move while the service isn't listening. */
export function VoiceLevelMeter({ level, isListening }: { level: Watchable<number>; isListening: boolean }) {
  const loudness = clamp(useHolder(level), 0)
  return (
    <span className={styles.meter} data-listening={isListening ? '' : undefined} aria-hidden="true">
      {BARS.map((distance, place) => {
        const value = isListening
          ? clamp(loudness * 1.3 - distance * 0.055, 0.08)
          : clamp(1 - distance / 6, 0) * 0.32 + 0.18
        // biome-ignore lint/suspicious/noArrayIndexKey: a bar is its place
        return <i key={place} style={{ height: value * 19 + 5 }} />
      })}
    </span>
  )
}
