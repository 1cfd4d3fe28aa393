import { type RefObject, useLayoutEffect } from 'react'

/**
 * For the box around an `Activity` that skips its content while it is hidden (`content-visibility: hidden`). React
 * hides with `display: none`, which throws the layout away; to build it anew would hold up the way back.
 */
export function useKeptLayout(box: RefObject<HTMLElement | null>, isHidden: boolean) {
  useLayoutEffect(() => {
    if (isHidden)
      for (const child of box.current?.children ?? []) (child as HTMLElement).style.removeProperty('display')
  }, [box, isHidden])
}
