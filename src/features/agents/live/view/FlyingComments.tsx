import { memo, useState } from 'react'
import { useHolder } from '@/core/holders'
import { countGraphemes } from '@/ui/text/graphemes'
import type { LiveMessage } from '../records/messages'
import type { Flight } from '../room/flights'
import type { LiveRoom } from '../room/liveRoom'
import { senderName } from './ChatLines'
import styles from './FlyingComments.module.css'
import { type Sky, useFlight, useSky } from './useFlight'

const LANES = 4

/** An upper limit, because no character is wider than a Chinese one. CSS cuts off longer comments. */
const widestOf = (text: string) => Math.min(28 + 13 * text.length, 400)

/** Comments that fly across the picture. */
export function FlyingComments({ room }: { room: LiveRoom }) {
  const flights = useHolder(room.comments.all)
  const sentIds = useHolder(room.log, (log) => log.sentIds)
  const { layer, sky } = useSky()
  return (
    <div ref={layer} className={styles.sky} aria-hidden>
      {flights.map((flight) => (
        <FlyingComment
          key={flight.id}
          flight={flight}
          sky={sky}
          isMine={sentIds.has(flight.item.id) || room.isMine(flight.item)}
          onLand={room.comments.land}
        />
      ))}
    </div>
  )
}

interface FlyingCommentProps {
  flight: Flight<LiveMessage>
  sky: Readonly<Sky>
  isMine: boolean
  onLand: (id: number) => void
}

const FlyingComment = memo(function FlyingComment({ flight, sky, isMine, onLand }: FlyingCommentProps) {
  const { id, item } = flight
  const [lane] = useState(() => Math.floor(Math.random() * LANES))
  const text = `${senderName(item, isMine)}：${item.content}`
  const comment = useFlight<HTMLParagraphElement>(
    () => ({
      frames: [{ transform: `translateX(${sky.width}px)` }, { transform: `translateX(${-widestOf(text)}px)` }],
      milliseconds: 7000 + 120 * Math.min(countGraphemes(item.content), 40),
    }),
    () => onLand(id),
  )
  return (
    <p ref={comment} className={styles.comment} style={{ top: 36 * lane }} data-mine={isMine ? '' : undefined}>
      {text}
    </p>
  )
})
