import { memo } from 'react'
import { useHolder } from '@/core/holders'
import { Icon } from '@/ui/Icon'
import type { Flight } from '../room/flights'
import type { Heart, LiveRoom } from '../room/liveRoom'
import styles from './Hearts.module.css'
import { type Sky, useFlight, useSky } from './useFlight'

/** The user's likes, which rise over the stage as hearts. */
export function Hearts({ room }: { room: LiveRoom }) {
  const flights = useHolder(room.hearts.all)
  const { layer, sky } = useSky()
  return (
    <div ref={layer} className={styles.layer} aria-hidden>
      {flights.map((flight) => (
        <RisingHeart key={flight.id} flight={flight} sky={sky} onLand={room.hearts.land} />
      ))}
    </div>
  )
}

interface RisingHeartProps {
  flight: Flight<Heart>
  sky: Readonly<Sky>
  onLand: (id: number) => void
}

const STEPS = 6
const SWAY = 14

/** A heart rises by half the height of the stage. It sways, grows at first and fades out. */
const rise = (height: number): Keyframe[] =>
  Array.from({ length: STEPS + 1 }, (_, step) => {
    const done = step / STEPS
    const x = SWAY * Math.sin(3 * Math.PI * done)
    const scale = 0.7 + 0.6 * (1 - (1 - Math.min(3 * done, 1)) ** 3)
    return { transform: `translate(${x}px, ${-0.5 * height * done}px) scale(${scale})`, opacity: 1 - done }
  })

const RisingHeart = memo(function RisingHeart({ flight, sky, onLand }: RisingHeartProps) {
  const { offset, hue } = flight.item
  const heart = useFlight<HTMLSpanElement>(
    () => ({ frames: rise(sky.height), milliseconds: 1600 }),
    () => onLand(flight.id),
  )
  const look = { left: `${(offset + 0.72) * 100}%`, color: `hsl(${330 + 30 * hue} 100% 70%)` }
  return (
    <span ref={heart} className={styles.heart} style={look}>
      <Icon name="favorite" size={26} />
    </span>
  )
})
