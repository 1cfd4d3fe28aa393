/*
 * Shows the red packet held in the section's state, or a button to offer one when there is none
 * and the user is the author. Both ways end alike: the outcome of offering or opening goes to the
 * section's settleRedPacket, and what is drawn here follows the section's state.
 */
import { useHolder } from '@/core/holders'
import { AuthorRedPacketCard, offerRedPacket, openRedPacket } from '@/features/redPackets'
import { Icon } from '@/ui/Icon'
import type { CommentSection } from './commentSection'
import styles from './RedPacketArea.module.css'
import type { CommentTargetSummary } from './targetSummary'

interface RedPacketAreaProps {
  section: CommentSection
  summary: CommentTargetSummary
}

/** The red packet that runs here; where there is none, the author can send one. */
export function RedPacketArea({ section, summary }: RedPacketAreaProps) {
  const { redPacket, userId } = useHolder(section.state)
  // An empty userId never counts as the author, even if authorId were empty too.
  const isAuthor = userId !== '' && userId === summary.authorId
  const offer = async () => section.settleRedPacket(await offerRedPacket(summary.id))
  if (!redPacket)
    return isAuthor ? (
      <button type="button" className={styles.offer} data-testid="red-packet-offer" onClick={() => void offer()}>
        <Icon name="redeem" size={20} />
        给粉丝发个红包
        <Icon name="chevron_right" size={20} />
      </button>
    ) : null
  // Defined below the early return because there redPacket is known to exist, which openRedPacket
  // needs.
  const open = async () => section.settleRedPacket(await openRedPacket(redPacket, { userId, authorName: summary.name }))
  return (
    <div className={styles.area}>
      <AuthorRedPacketCard packet={redPacket} onTap={() => void open()} />
      {isAuthor && (
        <p className={styles.note}>
          <Icon name="schedule" size={14} />
          红包进行中，抢完或 24 小时后可以再发一个
        </p>
      )}
    </div>
  )
}
