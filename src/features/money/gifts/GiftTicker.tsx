import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { GiftTickerLine } from './cards'
import styles from './GiftTicker.module.css'
import { createGiftLanes } from './giftLanes'

/** Gifts that an agent got glide over the head of its page. It takes the width that it is given, and no taps. */
export function GiftTicker({ agentId }: { agentId: string }) {
  const ticker = usePageHolder((page) => createGiftLanes(page, agentId))
  const lanes = useHolder(ticker.lanes)
  if (lanes.length === 0) return null
  return (
    <div className={styles.band} aria-hidden>
      {lanes.map(({ gift, run }, lane) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: a lane is its place, and each run a new banner
          key={`${lane} ${run}`}
          className={styles.banner}
          data-lane={lane}
          onAnimationEnd={() => ticker.next(lane)}
        >
          <GiftTickerLine gift={gift} />
        </div>
      ))}
    </div>
  )
}
