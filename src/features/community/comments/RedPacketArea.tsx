/*
 * Shows the section's red packet, or an offer button for the author when there is none. Offering
 * and opening both pass through run, which marks the area busy, waits for the outcome and hands it
 * to the section. The section's state then decides what is drawn.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import {
  AuthorRedPacketCard,
  offerRedPacket,
  openRedPacket,
  type RedPacketOutcome,
} from '@/features/community/redPackets'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import type { CommentSection } from './commentSection'
import styles from './RedPacketArea.module.css'
import type { CommentTargetSummary } from './targetSummary'

interface RedPacketAreaProps {
  section: CommentSection
  summary: CommentTargetSummary
}

/** Shows the active red packet. If there is none, the author can send one. */
export function RedPacketArea({ section, summary }: RedPacketAreaProps) {
  const { redPacket, userId } = useHolder(section.state)
  const isAuthor = userId !== '' && userId === summary.authorId
  // One flag serves both the offer button and the card.
  const [isBusy, setBusy] = useState(false)
  /** The area is busy until the result is known, which may be after the sheet was closed. */
  const run = async (open: () => Promise<RedPacketOutcome>) => {
    // A tap during a running action is dropped, not queued; the offer button isn't disabled, so
    // this check is what stops it.
    if (isBusy) return
    setBusy(true)
    try {
      // If the action rejects, nothing is settled, but the finally block still ends the busy state
      // so the area can be tapped again.
      section.settleRedPacket(await open())
    } finally {
      setBusy(false)
    }
  }
  if (!redPacket)
    return isAuthor ? (
      <button
        type="button"
        className={styles.offer}
        aria-busy={isBusy}
        data-testid="red-packet-offer"
        onClick={() => void run(() => offerRedPacket(summary.id))}
      >
        {isBusy ? <Spinner size={20} color="currentColor" /> : <Icon name="redeem" size={20} />}
        给粉丝发个红包
        <Icon name="chevron_right" size={20} />
      </button>
    ) : null
  // Only builds the call; run starts it after its busy check.
  const open = () => openRedPacket(redPacket, { userId, authorName: summary.name })
  return (
    <div className={styles.area}>
      <AuthorRedPacketCard packet={redPacket} busy={isBusy} onTap={() => void run(open)} />
      {isAuthor && (
        <p className={styles.note}>
          <Icon name="schedule" size={14} />
          红包进行中，抢完或 24 小时后可以再发一个
        </p>
      )}
    </div>
  )
}
