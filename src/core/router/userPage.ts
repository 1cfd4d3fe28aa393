import { stack } from './router'

const topPage = () => stack.pages.get().findLast((page) => !page.leaving)

/**
 * Remembers the page that the user is on. After a long wait, ask the returned function before you open something by
 * itself: it is true if the user is still there and nothing else has been opened on that page.
 */
export function rememberUserPage(): () => boolean {
  const key = topPage()?.key
  return () => {
    const page = topPage()
    return page?.key === key && !page?.overlays.some(({ overlay }) => !overlay.leaving)
  }
}
