import { type RefObject, useEffect, useState, useSyncExternalStore } from 'react'

const question = '(prefers-reduced-motion: reduce)'

function watchReducedMotion(changed: () => void) {
  const answer = matchMedia(question)
  answer.addEventListener('change', changed)
  return () => answer.removeEventListener('change', changed)
}

export const prefersReducedMotion = () => matchMedia(question).matches

/** Whether the user asked the system for less motion: what moves by itself then stands still. */
export const useReducedMotion = () => useSyncExternalStore(watchReducedMotion, prefersReducedMotion)

/** Whether a part of the element is on the screen; false for what is scrolled away or on a hidden page. */
export function useInView(element: RefObject<Element | null>): boolean {
  const [inView, setInView] = useState(false)
  useEffect(() => {
    if (!element.current) return
    const observer = new IntersectionObserver((entries) => setInView(entries.at(-1)?.isIntersecting ?? false))
    observer.observe(element.current)
    return () => observer.disconnect()
  }, [element])
  return inView
}
