import { useEffect, useRef } from 'react'

/**
 * Keeps a section at its place on the screen. A tap in it can change the height of the sections above it, sometimes
 * only after an answer, and the next tap would hit something else. The scrolling parent needs `--tallest`, see its
 * style sheet.
 */
export function useSteadySection() {
  const ref = useRef<HTMLElement>(null)
  useEffect(() => {
    const section = ref.current
    const room = section?.parentElement
    if (!section || !room) return
    let place = section.offsetTop
    // after a tap outside of the section, for example on a retry button above it, the user is looking there
    let isHeld = true
    const noticeTap = ({ target }: Event) => {
      isHeld = section.contains(target as Node)
    }
    const hold = () => {
      room.style.setProperty('--tallest', `${room.scrollHeight}px`)
      const isInSight = place < room.scrollTop + room.clientHeight
      if (isHeld && isInSight) room.scrollTop += section.offsetTop - place
      place = section.offsetTop
    }
    room.addEventListener('click', noticeTap)
    const observer = new ResizeObserver(hold)
    for (const part of room.children) observer.observe(part)
    return () => {
      room.removeEventListener('click', noticeTap)
      observer.disconnect()
    }
  }, [])
  return ref
}
