import { type RefObject, useLayoutEffect, useState } from 'react'

/** Whether a collapsed text is cut off, so that a button to expand it makes sense. */
export function useOverflow(element: RefObject<HTMLElement | null>, text: string, isOpen: boolean): boolean {
  const [overflows, setOverflows] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text may be as long as it likes
  useLayoutEffect(() => {
    const { current } = element
    if (current && !isOpen) setOverflows(current.scrollHeight > current.clientHeight + 1)
  }, [element, text, isOpen])
  return overflows
}
