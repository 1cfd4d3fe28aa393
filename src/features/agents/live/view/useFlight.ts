import { type RefObject, useLayoutEffect, useRef } from 'react'

type Way = (element: HTMLElement, sky: HTMLElement) => { frames: Keyframe[]; milliseconds: number }

/**
 * Moves an element once through the layer around it and tells when it is there. The ways are in pixels: with shares of a
 * box the browser would work them out anew for each frame.
 */
export function useFlight<E extends HTMLElement>(way: Way, onLand: () => void): RefObject<E | null> {
  const element = useRef<E>(null)
  const first = useRef({ way, onLand })
  useLayoutEffect(() => {
    const { current } = element
    const sky = current?.parentElement
    if (!current || !sky) return
    const { frames, milliseconds } = first.current.way(current, sky)
    const flight = current.animate(frames, { duration: milliseconds, fill: 'both' })
    flight.onfinish = first.current.onLand
    return () => {
      flight.onfinish = null
      flight.cancel()
    }
  }, [])
  return element
}
