import { useEffect, useRef } from 'react'

/**
 * For a section in which something is tapped that changes the height of those around it, some only after an answer has
 * come: it stays where it is, or the next tap would hit something else. Its page needs `--tallest`, see the style sheet.
 */
export function useSteadySection() {
  const ref = useRef<HTMLElement>(null)
  useEffect(() => {
    const section = ref.current
    const room = section?.parentElement
    if (!section || !room) return
    let place = section.offsetTop
    // whoever taps something above it, such as the way to try again, looks at that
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
