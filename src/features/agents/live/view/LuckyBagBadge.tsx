/*
 * Shows the current bag as a tappable badge, or nothing when there is none. `useSecond` renders
 * the badge again each second, and a tap opens the sheet for the same room. The key on the bag's
 * id gives a new bag a fresh badge.
 */
import { useHolder } from '@/core/holders'
import { Tappable } from '@/ui/buttons'
import { countdownText } from '../records/figures'
import type { LiveRoom } from '../room/liveRoom'
import type { ShownBag } from '../room/luckyBag'
import { openLuckyBag } from '../sheets/LuckyBagSheet'
import styles from './LuckyBagBadge.module.css'
import { LuckyBagPicture } from './LuckyBagPicture'
import { useSecond } from './useSecond'

/** The bag that can be joined now, with the time until its draw. */
export function LuckyBagBadge({ room }: { room: LiveRoom }) {
  const bag = useHolder(room.bag.shown)
  return bag && <Badge key={bag.id} bag={bag} onTap={() => void openLuckyBag(room)} />
}

function Badge({ bag, onTap }: { bag: ShownBag; onTap: () => void }) {
  // In milliseconds, like `Date.now`. At exactly 0 the countdown is still shown; from -1 on the
  // text changes to the drawing state.
  const left = bag.drawAt - useSecond()
  const isDrawing = left < 0
  return (
    <Tappable className={styles.badge} label="福袋" testId="lucky-bag" onTap={onTap}>
      <span
        className={styles.picture}
        data-joined={bag.isJoined ? '' : undefined}
        data-drawing={isDrawing ? '' : undefined}
      >
        <LuckyBagPicture size={40} />
      </span>
      <span className={styles.time}>{isDrawing ? '开奖中' : countdownText(left)}</span>
      {bag.isJoined && <span className={styles.joined}>已参与</span>}
    </Tappable>
  )
}
