import { stack } from './router'

const topPage = () => stack.pages.get().findLast((page) => !page.leaving)

/**
 * Marks where the user is now. What takes a while asks afterwards whether they are there still, with nothing open over
 * it, before it opens something by itself.
 */
export function markPlace(): () => boolean {
  const key = topPage()?.key
  return () => {
    const page = topPage()
    return page?.key === key && !page?.overlays.some(({ overlay }) => !overlay.leaving)
  }
}
