import { memo, useState } from 'react'
import { useHolder } from '@/core/holders'
import { countGraphemes } from '@/ui/text/graphemes'
import type { LiveMessage } from '../records/messages'
import type { Flight } from '../room/flights'
import type { LiveRoom } from '../room/liveRoom'
import { senderName } from './ChatLines'
import styles from './FlyingComments.module.css'
import { useFlight } from './useFlight'

const LANES = 4

/** Comments on their way across the picture. */
export function FlyingComments({ room }: { room: LiveRoom }) {
  const flights = useHolder(room.comments.all)
  const { sentIds } = useHolder(room.log)
  return (
    <div className={styles.sky} aria-hidden>
      {flights.map((flight) => (
        <FlyingComment
          key={flight.id}
          flight={flight}
          isMine={sentIds.has(flight.item.id) || room.isMine(flight.item)}
          onLand={room.comments.land}
        />
      ))}
    </div>
  )
}

interface FlyingCommentProps {
  flight: Flight<LiveMessage>
  isMine: boolean
  onLand: (id: number) => void
}

const FlyingComment = memo(function FlyingComment({ flight, isMine, onLand }: FlyingCommentProps) {
  const { id, item } = flight
  const [lane] = useState(() => Math.floor(Math.random() * LANES))
  const comment = useFlight<HTMLParagraphElement>(
    ({ offsetWidth }, { clientWidth }) => ({
      frames: [{ transform: `translateX(${clientWidth}px)` }, { transform: `translateX(${-offsetWidth}px)` }],
      milliseconds: 7000 + 120 * Math.min(countGraphemes(item.content), 40),
    }),
    () => onLand(id),
  )
  return (
    <p ref={comment} className={styles.comment} style={{ top: 36 * lane }} data-mine={isMine ? '' : undefined}>
      {senderName(item, isMine)}：{item.content}
    </p>
  )
})
