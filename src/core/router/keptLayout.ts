import { type RefObject, useLayoutEffect } from 'react'

/**
 * For the box around an `Activity` that hides its content with `content-visibility: hidden`. React also sets `display:
 * none`, which discards the layout, and building it again would delay going back. So this removes it.
 */
export function useKeptLayout(box: RefObject<HTMLElement | null>, isHidden: boolean) {
  useLayoutEffect(() => {
    if (isHidden)
      for (const child of box.current?.children ?? []) (child as HTMLElement).style.removeProperty('display')
  }, [box, isHidden])
}
