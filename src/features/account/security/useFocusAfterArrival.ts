import { type RefObject, useEffect } from 'react'

/** Focuses the first field of a step after its animation, because a keyboard that opens earlier makes it stutter. */
export function useFocusAfterArrival(field: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const timer = setTimeout(() => {
      // unless the user has already tapped a field
      if (!document.activeElement?.matches('input')) field.current?.focus()
    }, 160)
    return () => clearTimeout(timer)
  }, [field])
}
