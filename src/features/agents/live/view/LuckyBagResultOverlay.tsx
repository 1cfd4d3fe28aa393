/*
 * Shows the result held by the room's bag as one large button, and nothing while there is no
 * result. A tap hands over to `hideResult`, and `isLeaving` only marks the element for the styles,
 * so the overlay stays mounted until the result itself is gone.
 */
import { useHolder } from '@/core/holders'
import { Icon } from '@/ui/Icon'
import type { LiveRoom } from '../room/liveRoom'
import type { LuckyBagResult } from '../room/luckyBag'
import { LuckyBagPicture } from './LuckyBagPicture'
import styles from './LuckyBagResultOverlay.module.css'

/**
 * The order of the cases matters: a win comes first, then a refund, and only then the number of
 * winners. With won 0, no refund, not joined, 3 winners and a share of 20, the last case says that
 * 3 viewers got 20 each; with 1 winner the wording is singular.
 */
function describe({ won, isRefunded, hasJoined, winnerCount, share }: LuckyBagResult): string {
  if (won > 0) return `${won} 铜币已经进了你的钱包`
  if (isRefunded) return '这次没人参与，铜币退回了福袋池'
  return hasJoined
    ? `${winnerCount} 位观众抽中，这次没轮到你，下一个福袋见`
    : `${winnerCount} 位观众${winnerCount > 1 ? '各得' : '得到'} ${share} 铜币`
}

/** The result of a draw. A tap closes it. */
export function LuckyBagResultOverlay({ room }: { room: LiveRoom }) {
  const result = useHolder(room.bag.result)
  if (!result) return null
  const hasWon = result.won > 0
  return (
    <button
      key={result.id}
      type="button"
      className={styles.result}
      data-won={hasWon ? '' : undefined}
      data-leaving={result.isLeaving ? '' : undefined}
      data-testid="lucky-bag-result"
      onClick={room.bag.hideResult}
    >
      <span className={styles.picture}>
        <LuckyBagPicture size={150} />
      </span>
      <strong>{hasWon ? '福袋中奖！' : '福袋开奖了'}</strong>
      <span className={styles.line}>
        {hasWon && <Icon name="stars" size={16} />}
        {describe(result)}
      </span>
    </button>
  )
}
