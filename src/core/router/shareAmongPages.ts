import { session } from '../session'
import { createPageLife } from './pageLife'
import type { Page } from './types'

interface Shared<H> {
  readonly holder: H
  readonly join: (page: Page) => void
}

/**
 * One holder for all pages that show the same thing, such as a chat that was opened again from its agent's page. With
 * two holders, both would restore the same draft, and each would miss the other's messages. The page given to `make`
 * lives until the last of them is closed. `onJoin` runs when another page has opened.
 *
 *   const openChat = shareAmongPages(createChatController, ({ revisit }) => revisit())
 *   const chat = usePageHolder((page) => openChat(page, agentId))
 */
export function shareAmongPages<H>(make: (page: Page, name: string) => H, onJoin: (holder: H) => void = () => {}) {
  const open = new Map<string, Shared<H>>()
  // the next user gets new holders, even while a page of the previous user is still closing
  session.onUserChange(() => open.clear())

  function begin(first: Page, name: string): Shared<H> {
    const pages = new Set<Page>()
    const newest = () => [...pages].at(-1) ?? first
    const life = createPageLife(first.key, first.location, {
      isTop: () => [...pages].some((page) => page.isCurrent()),
      close: (_, result) => newest().close(result),
      changed() {},
    })
    const join = (page: Page) => {
      pages.add(page)
      page.onClose(() => {
        pages.delete(page)
        if (pages.size > 0) return
        if (open.get(name)?.join === join) open.delete(name)
        life.end()
      })
    }
    join(first)
    const page: Page = {
      key: life.key,
      location: life.location,
      get alive() {
        return life.alive
      },
      isCurrent: life.isCurrent,
      onClose: life.onClose,
      latest: life.latest,
      onBack: (guard) => newest().onBack(guard),
      moveTo: (location) => newest().moveTo(location),
      close: life.close,
    }
    return { holder: make(page, name), join }
  }

  return (page: Page, name: string): H => {
    const known = open.get(name)
    if (known) {
      known.join(page)
      // not now, because React is rendering the page at this moment
      queueMicrotask(() => page.alive && onJoin(known.holder))
      return known.holder
    }
    const shared = begin(page, name)
    if (page.alive) open.set(name, shared)
    return shared.holder
  }
}
