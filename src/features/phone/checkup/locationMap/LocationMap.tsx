import { type Ref, useEffect, useState } from 'react'
import { clamp } from '@/ui/painters/painter'
import { AgentPin } from './AgentPin'
import type { CheckInMapHandle, MappedPlace } from './CheckInMap'
import { DrawnTown, type TownPlace } from './DrawnTown'
import styles from './LocationMap.module.css'
import type { Point } from './townGrid'

/** An agent's day, as a report tells it. */
export interface DayTrack {
  readonly places: readonly (MappedPlace & TownPlace & { readonly isInTown: boolean })[]
  readonly route: readonly Point[]
  readonly roads: readonly string[]
  /** Where a real map opens; missing where there is none. */
  readonly center?: [latitude: number, longitude: number]
  readonly seed: number
  readonly avatarUrl: string
}

/** The day on a real map or, without one, in a drawn town: under the page's bar, and above its sheet. */
export function LocationMap({ track, ref }: { track: DayTrack; ref?: Ref<CheckInMapHandle> }) {
  const { places, route, roads, center, seed, avatarUrl } = track
  const map = useRealMap(center !== undefined)
  const agent = <AgentPin avatarUrl={avatarUrl} />
  if (center && !map) return null
  if (center && map?.View)
    return (
      <div className={styles.map}>
        <map.View ref={ref} places={places} center={center} agent={agent} />
      </div>
    )
  const seen = places.map(bringInSight)
  const last = seen.at(-1)
  return (
    <div className={styles.town}>
      <DrawnTown
        seed={seed}
        route={route.map(bringInSight)}
        places={seen.filter(({ isInTown }) => isInTown)}
        roads={roads}
      />
      {last && (
        <div className={styles.agent} style={{ left: `${last.x * 100}%`, top: `${last.y * 100}%` }}>
          {agent}
        </div>
      )}
    </div>
  )
}

/** The map's code comes only when there is a map to show. Where it doesn't arrive, the town stands in for it. */
function useRealMap(isWanted: boolean) {
  const [map, setMap] = useState<{ View?: typeof import('./CheckInMap').default }>()
  useEffect(() => {
    if (!isWanted) return
    import('./CheckInMap').then(
      ({ default: View }) => setMap({ View }),
      () => setMap({}),
    )
  }, [isWanted])
  return map
}

/** Way, places and agent move together, or the agent would stand beside its place. */
const bringInSight = <P extends Point>(point: P): P => ({
  ...point,
  x: clamp(point.x, 0.08, 0.92),
  y: clamp(point.y, 0.08, 0.92) * 0.6 + 0.1,
})
