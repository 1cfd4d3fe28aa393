import { type RefObject, useEffect, useState, useSyncExternalStore } from 'react'

const question = '(prefers-reduced-motion: reduce)'

function watchReducedMotion(changed: () => void) {
  const answer = matchMedia(question)
  answer.addEventListener('change', changed)
  return () => answer.removeEventListener('change', changed)
}

export const prefersReducedMotion = () => matchMedia(question).matches

/** Whether the user has asked for less motion in the system's settings. Automatic animations then stand still. */
export const useReducedMotion = () => useSyncExternalStore(watchReducedMotion, prefersReducedMotion)

/** Whether any part of the element is visible; false on hidden pages. */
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
