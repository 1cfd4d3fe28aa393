import '@/ui/fonts/brandFont.css'
import { easeInOut, easeOutCubic, interval } from '@/ui/curves'
import styles from './OpeningBrandTitle.module.css'

const NAME = ['澜', '汀']
const CHARACTER_WIDTH = 48

/** A bright band crosses the whole name from left to right and leaves a paler gold behind it. */
function goldAt(time: number) {
  const band = 1.6 * interval(time, 0.8, 1, easeInOut) - 0.3
  const stop = (place: number) => `${100 * Math.min(Math.max(place, 0), 1)}%`
  return `linear-gradient(to right, #F3D9A4 ${stop(band - 0.14)}, #FFFBF0 ${stop(band)}, #E9BD76 ${stop(band + 0.14)})`
}

/** The app's name rises out of a blur, character by character, and a line fades in below. `time` runs from 0 to 1. */
export function OpeningBrandTitle({ time }: { time: number }) {
  const gold = goldAt(time)
  const line = interval(time, 0.74, 0.92, easeOutCubic)
  return (
    <div className={styles.title}>
      <h1 className={styles.name} aria-label={NAME.join('')}>
        {NAME.map((character, at) => {
          const arrived = interval(time, 0.58 + 0.045 * at, 0.74 + 0.045 * at, easeOutCubic)
          const blur = 8 * (1 - arrived)
          return (
            <span
              key={character}
              className={styles.character}
              style={{
                opacity: arrived,
                transform: `translateY(${14 * (1 - arrived)}px)`,
                filter: blur > 0.05 ? `blur(${blur}px)` : undefined,
              }}
            >
              <span className={styles.light} aria-hidden="true">
                {character}
              </span>
              <span
                className={styles.gold}
                style={{
                  backgroundImage: gold,
                  backgroundSize: `${NAME.length * CHARACTER_WIDTH}px`,
                  backgroundPositionX: -at * CHARACTER_WIDTH,
                }}
              >
                {character}
              </span>
            </span>
          )
        })}
      </h1>
      <p className={styles.line} style={{ opacity: line, transform: `translateY(${8 * (1 - line)}px)` }}>
        推开门，故事就开始了
      </p>
    </div>
  )
}
