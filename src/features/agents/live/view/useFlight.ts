import { type RefObject, useLayoutEffect, useRef } from 'react'

export interface Sky {
  width: number
  height: number
}

/** Watches the size of the layer in which things fly. Measuring it each time would be slow. */
export function useSky(): { layer: RefObject<HTMLDivElement | null>; sky: Readonly<Sky> } {
  const layer = useRef<HTMLDivElement>(null)
  const sky = useRef<Sky>({ width: 390, height: 600 }).current
  useLayoutEffect(() => {
    const observer = new ResizeObserver(([entry]) => {
      if (entry) Object.assign(sky, { width: entry.contentRect.width, height: entry.contentRect.height })
    })
    if (layer.current) observer.observe(layer.current)
    return () => observer.disconnect()
  }, [sky])
  return { layer, sky }
}

interface Way {
  /** In pixels, because percentages would be calculated again for each frame. */
  readonly frames: Keyframe[]
  readonly milliseconds: number
}

/** Animates an element once and calls `onLand` at the end. */
export function useFlight<E extends HTMLElement>(way: () => Way, onLand: () => void): RefObject<E | null> {
  const element = useRef<E>(null)
  const first = useRef({ way, onLand })
  useLayoutEffect(() => {
    const { frames, milliseconds } = first.current.way()
    const flight = element.current?.animate(frames, { duration: milliseconds, fill: 'both' })
    if (!flight) return
    flight.onfinish = first.current.onLand
    return () => {
      flight.onfinish = null
      flight.cancel()
    }
  }, [])
  return element
}
