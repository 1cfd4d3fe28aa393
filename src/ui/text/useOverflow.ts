import { type RefObject, useLayoutEffect, useState } from 'react'

/** Whether a folded text hides some of its words: only then is there anything to unfold. */
export function useOverflow(element: RefObject<HTMLElement | null>, text: string, isOpen: boolean): boolean {
  const [overflows, setOverflows] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text may be as long as it likes
  useLayoutEffect(() => {
    const { current } = element
    if (current && !isOpen) setOverflows(current.scrollHeight > current.clientHeight + 1)
  }, [element, text, isOpen])
  return overflows
}
