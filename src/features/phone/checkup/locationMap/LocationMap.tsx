import { type Ref, useEffect, useState } from 'react'
import { clamp } from '@/ui/painters/painter'
import { AgentPin } from './AgentPin'
import type { CheckInMapHandle, MappedPlace } from './CheckInMap'
import { DrawnTown, type TownPlace } from './DrawnTown'
import styles from './LocationMap.module.css'
import type { Point } from './townGrid'

export interface DayTrack {
  readonly places: readonly (MappedPlace & TownPlace & { readonly isInTown: boolean })[]
  readonly route: readonly Point[]
  readonly roads: readonly string[]
  /** The center of the real map. Undefined if there is none. */
  readonly center?: [latitude: number, longitude: number]
  readonly seed: number
  readonly avatarUrl: string
}

/** Shows the day on a real map or, if there is none, in a drawn town. */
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

/** Loads the code of the map only if it is needed. If that fails, the drawn town is shown instead. */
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

/**
 * Moves a point into the visible part of the town. The route, the places and the agent must all be moved, so that they
 * still fit together.
 */
const bringInSight = <P extends Point>(point: P): P => ({
  ...point,
  x: clamp(point.x, 0.08, 0.92),
  y: clamp(point.y, 0.08, 0.92) * 0.6 + 0.1,
})
