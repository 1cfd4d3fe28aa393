/*
 * Draws a red packet as one large button that leaves all actions to its owner through onTap. Its
 * right end shows the user's share, a hint to the details, or the seal, in this order of
 * precedence, so a share stays visible after the packet has finished.
 */
import type { CommentRedPacket } from '@/shared/comments/redPacket'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './AuthorRedPacketCard.module.css'
import { isRedPacketFinished, redPacketStatusLine } from './redPacketWords'

interface AuthorRedPacketCardProps {
  packet: CommentRedPacket
  /** true from a tap until its result is known */
  busy?: boolean
  /**
   * This can be called again while busy is true, because busy changes only the icon and aria-busy
   * and doesn't disable the button.
   */
  onTap: () => void
}

/** The active red packet in the comments of an agent. */
export function AuthorRedPacketCard({ packet, busy = false, onTap }: AuthorRedPacketCardProps) {
  const isOver = isRedPacketFinished(packet)
  return (
    <button
      type="button"
      className={styles.card}
      data-over={isOver ? '' : undefined}
      aria-busy={busy}
      data-testid="red-packet-card"
      onClick={onTap}
    >
      <span className={styles.emblem}>
        {busy ? <Spinner size={22} color="currentColor" /> : <Icon name="redeem" size={22} />}
      </span>
      <span className={styles.words}>
        <b>{packet.blessing || '作者发了个红包'}</b>
        <span>{redPacketStatusLine(packet)}</span>
      </span>
      {packet.grabbed ? (
        <span className={styles.amount}>{packet.myAmount}</span>
      ) : isOver ? (
        <span className={styles.more}>看详情</span>
      ) : (
        <span className={styles.seal} data-open={packet.canGrab ? '' : undefined}>
          开
        </span>
      )}
    </button>
  )
}
