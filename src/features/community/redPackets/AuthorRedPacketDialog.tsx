/*
 * Draws the dialog for one red packet from the state of its opening, which holds the packet and
 * makes the requests. A tap on the seal calls the opening, and each state change renders the
 * dialog again with the user's share, a notice that the packet is over, or the seal. The receipts
 * of all known shares follow below. A packet that was already done at the start is shown without
 * the count-up.
 */
import { useEffect, useState } from 'react'
import { useHolder } from '@/core/holders'
import { CommenterAvatar } from '@/shared/comments/CommenterAvatar'
import type { CommentRedPacket, RedPacketGrab } from '@/shared/comments/redPacket'
import { TextButton } from '@/ui/buttons'
import { CoinBurst } from '@/ui/decorations/CoinBurst'
import { playFor } from '@/ui/painters/clock'
import { graphemes } from '@/ui/text/graphemes'
import styles from './AuthorRedPacketDialog.module.css'
import type { createRedPacketOpening } from './redPacketOpening'
import { blockedReasonText, formatClaimTime } from './redPacketWords'

/**
 * The duration that playFor gets for counting up the amount.
 */
const COUNTING = 630

interface AuthorRedPacketDialogProps {
  opening: ReturnType<typeof createRedPacketOpening>
  authorName: string
  /** The user has sent the red packet. */
  isOwn: boolean
  /**
   * Receives the packet as last rendered, which may be newer than the one the dialog started with.
   * openRedPacket derives its outcome from it.
   */
  onClose: (packet: CommentRedPacket) => void
}

/** Shows a button that opens the red packet, and then what the user and others have received. */
export function AuthorRedPacketDialog({ opening, authorName, isOwn, onClose }: AuthorRedPacketDialogProps) {
  const { packet, grabbing, celebrate, errorText } = useHolder(opening.state)
  // React calls isDone once, for the first render, and keeps the result. It therefore stays false
  // when the user opens the packet here, and the amount counts up.
  const [wasDone] = useState(opening.isDone)
  // This is read again in each render, so it turns true as soon as the opening holds a grabbed or
  // finished packet.
  const isDone = opening.isDone()
  const reason = packet.canGrab ? '' : blockedReasonText(packet)
  return (
    <section className={styles.dialog} data-still={wasDone ? '' : undefined} data-testid="red-packet-dialog">
      <div className={styles.burst}>
        <CoinBurst active={celebrate} />
      </div>
      <header className={styles.header}>
        <span>{graphemes(authorName.trim())[0] ?? '?'}</span>
        <h2>{authorName} 的红包</h2>
      </header>
      {packet.blessing && <p className={styles.blessing}>{packet.blessing}</p>}
      {packet.grabbed ? (
        <p className={styles.amount}>
          <CountedAmount amount={packet.myAmount} counts={!wasDone} />
          <span>铜币</span>
        </p>
      ) : isDone ? (
        <p className={styles.over}>
          {packet.status !== 'FINISHED' ? '红包已过期' : isOwn ? '你的红包已被抢完' : '手慢了，红包已被抢完'}
        </p>
      ) : (
        <>
          <button
            type="button"
            className={styles.seal}
            data-turning={grabbing ? '' : undefined}
            disabled={!packet.canGrab || grabbing}
            data-testid="red-packet-open"
            onClick={opening.open}
          >
            开
          </button>
          {reason && <p className={styles.reason}>{reason}</p>}
        </>
      )}
      {packet.grabs.length > 0 && <Receipts packet={packet} />}
      {errorText && (
        <p role="alert" className={styles.error}>
          {errorText}
        </p>
      )}
      <footer className={styles.footer}>
        <TextButton label={isDone ? '关闭' : '稍后再说'} color="#ffe2b0" onTap={() => onClose(packet)} />
      </footer>
    </section>
  )
}

function CountedAmount({ amount, counts }: { amount: number; counts: boolean }) {
  // Without counting, the full amount is there from the first render and the effect below does
  // nothing.
  const [shown, setShown] = useState(counts ? 0 : amount)
  useEffect(() => {
    if (!counts) return
    // The cubic curve starts fast and slows down towards the end. For an amount of 100, half the
    // progress gives 1 - 0.5 ** 3 = 0.875, shown as 88.
    const playing = playFor(COUNTING, (progress) => setShown(Math.round(amount * (1 - (1 - progress) ** 3))))
    // Stops the animation when the component goes away or the amount changes, so an old run can't
    // overwrite the number.
    return playing.stop
  }, [amount, counts])
  return <b data-testid="red-packet-amount">{shown}</b>
}

function Receipts({ packet }: { packet: CommentRedPacket }) {
  const { totalCount, remainCount, totalAmount, grabs } = packet
  // Keeps the count between 0 and the total even if the numbers don't fit together. With 5 shares,
  // 2 remaining give 3, 7 remaining give 0, and -1 remaining gives 5.
  const claimed = Math.min(totalCount, Math.max(0, totalCount - remainCount))
  return (
    <div className={styles.receipts}>
      <p className={styles.summary}>
        <span>
          已领取 {claimed}/{totalCount} 个
        </span>
        <span>
          {grabs.reduce((sum, { amount }) => sum + amount, 0)}/{totalAmount} 铜币
        </span>
      </p>
      <ul>
        {grabs.map((grab, place) => {
          // Rows are identified by their position, so two receipts with equal values still get
          // different keys.
          const key = `${place}`
          return <Receipt key={key} grab={grab} place={place} />
        })}
      </ul>
    </div>
  )
}

/**
 * Rows appear one after another: the first after 405 ms, the fourth after 405 + 3 * 54 = 567 ms.
 * From the tenth on the delay stays at 891 ms, so a long list doesn't keep the user waiting.
 */
function Receipt({ grab, place }: { grab: RedPacketGrab; place: number }) {
  const name = grab.userName || '神秘用户'
  const time = formatClaimTime(grab.grabbedAtMillis)
  return (
    <li className={styles.receipt} style={{ animationDelay: `${405 + Math.min(place, 9) * 54}ms` }}>
      <CommenterAvatar author={{ avatarUrl: grab.avatarUrl, displayName: name }} size={30} />
      <span className={styles.who}>
        <span>{name}</span>
        {time && <time>{time}</time>}
      </span>
      {grab.luckiest && <i className={styles.luckiest}>手气王</i>}
      <b>{grab.amount}</b>
    </li>
  )
}
