import { type CSSProperties, memo } from 'react'
import { useHolder } from '@/core/holders'
import { Icon } from '@/ui/Icon'
import type { Flight } from '../room/flights'
import type { Heart, LiveRoom } from '../room/liveRoom'
import styles from './Hearts.module.css'

/** The user's likes rise over the stage. */
export function Hearts({ room }: { room: LiveRoom }) {
  const flights = useHolder(room.hearts.all)
  return flights.map((flight) => <RisingHeart key={flight.id} flight={flight} onLand={room.hearts.land} />)
}

interface RisingHeartProps {
  flight: Flight<Heart>
  onLand: (id: number) => void
}

const RisingHeart = memo(function RisingHeart({ flight, onLand }: RisingHeartProps) {
  const { offset, hue } = flight.item
  const look = { left: `${(offset + 0.72) * 100}%`, color: `hsl(${330 + 30 * hue} 100% 70%)` } as CSSProperties
  return (
    <span className={styles.heart} style={look} aria-hidden onAnimationEnd={() => onLand(flight.id)}>
      <Icon name="favorite" size={26} />
    </span>
  )
})
