import { type RefObject, useEffect } from 'react'

/** Puts the caret into a step's first field once the step is there: a keyboard that rises earlier makes it stutter. */
export function useFocusAfterArrival(field: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const timer = setTimeout(() => {
      // unless the user was quicker
      if (!document.activeElement?.matches('input')) field.current?.focus()
    }, 160)
    return () => clearTimeout(timer)
  }, [field])
}
