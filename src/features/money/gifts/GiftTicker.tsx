import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { GiftTickerLine } from './cards'
import styles from './GiftTicker.module.css'
import { createGiftLanes } from './giftLanes'

/**
 * Banners with the gifts that an agent has received, gliding across the top of its page. Taps go through to the page.
 */
export function GiftTicker({ agentId }: { agentId: string }) {
  const ticker = usePageHolder((page) => createGiftLanes(page, agentId))
  const lanes = useHolder(ticker.lanes)
  if (lanes.length === 0) return null
  return (
    <div className={styles.band} aria-hidden>
      {lanes.map(({ gift, run }, lane) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: lanes are identified by their index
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
