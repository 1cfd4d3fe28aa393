import { createElement } from 'react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { followInHistory, type HistoryHost } from './browserHistory'
import { createStack } from './stack'
import type { Overlay, RouteEntry, RouteState } from './types'

/**
 * Lets all pending promises and timers run. It counts turns of the event loop, not milliseconds, so it also works on a
 * busy machine.
 */
const settled = async () => {
  for (let turn = 0; turn < 12; turn++) await new Promise((resolve) => setTimeout(resolve))
}

/** A simulated tab history: steps are asynchronous, as in a browser, and pushing an entry drops those ahead. */
function fakeTab(first = '/') {
  const entries: { state: unknown; url: string; untouched?: boolean }[] = [{ state: null, url: first }]
  const userActivation = { isActive: true }
  let at = 0
  const listeners: ((event: { state: unknown; hasUAVisualTransition: boolean }) => void)[] = []
  let hearTouch = () => {}
  let late: { state: unknown } | undefined
  const go = (by = 0, hasUAVisualTransition = false) => {
    setTimeout(() => {
      const before = entries[at]?.state
      if (!entries[at + by]) return
      at += by
      if (entries[at]?.state === before) return
      // in Safari the event has the new state before `history.state` has
      late = { state: before }
      for (const listener of listeners) listener({ state: entries[at]?.state, hasUAVisualTransition })
      late = undefined
    })
  }
  const current = () => entries[at] as (typeof entries)[number]
  const host: HistoryHost = {
    history: {
      get state() {
        return late ? late.state : current().state
      },
      go,
      pushState: (state, _, url) => {
        const entry = { state, url: String(url ?? current().url), untouched: !userActivation.isActive }
        entries.splice(++at, Number.POSITIVE_INFINITY, entry)
      },
      replaceState: (state, _, url) => {
        entries[at] = { ...current(), state, url: String(url ?? current().url) }
      },
    },
    navigator: { vendor: 'Apple Computer, Inc.', userActivation },
    addEventListener(type: string, listener: (typeof listeners)[number] & typeof hearTouch) {
      if (type === 'click') hearTouch = listener
      else listeners.push(listener)
    },
  }
  return {
    host,
    userActivation,
    touch: async () => {
      userActivation.isActive = true
      hearTouch()
      await settled()
    },
    isSkipped: () => current().untouched === true,
    /** A press of the back key; more than one step when the browser skips entries. */
    press: async (steps = 1) => {
      go(-steps)
      await settled()
    },
    /** Follows a link in a frame, which causes no event outside of it. */
    stepInFrame: () =>
      entries.splice(++at, Number.POSITIVE_INFINITY, { ...(entries[at - 1] as (typeof entries)[number]) }),
    swipe: async () => {
      go(-1, true)
      await settled()
    },
    address: () => current().url,
    urls: () => entries.slice(0, at + 1).map((entry) => entry.url),
    reload() {
      listeners.length = 0
    },
  }
}

const built: RouteState[] = []
const page = (pattern: string, more: Partial<RouteEntry> = {}): RouteEntry => ({
  pattern,
  presentation: 'standard',
  build: (state) => {
    built.push(state)
    return pattern
  },
  ...more,
})
const routes = [
  page('/'),
  page('/list'),
  page('/old', { redirect: '/list' }),
  page('/item/mine'),
  page('/item/:id'),
  page('/chat', { needsArgs: true }),
  page('/call', { forgetsArgs: true }),
]

function open(tab = fakeTab()) {
  const stack = createStack()
  stack.setRoutes(routes, page('*'))
  followInHistory(stack, tab.host)
  if (!stack.reopen()) stack.openAddress(tab.address())
  const shown = () =>
    stack.pages
      .get()
      .filter((entry) => !entry.leaving)
      .map((entry) => entry.view)
  return { stack, tab, shown }
}

beforeEach(() => {
  built.length = 0
})

describe('the page stack', () => {
  test('passes the location and the arguments to a page, and returns its result to the opener', async () => {
    const { stack, shown } = open()
    const args = { shout: () => 'HI' }
    const answer = stack.push('/item/%E7%8C%AB?from=list', args)
    expect(built.at(-1)).toMatchObject({ path: '/item/%E7%8C%AB', params: { id: '猫' }, query: { from: 'list' }, args })
    stack.pop('picked')
    expect(await answer).toBe('picked')
    void stack.push('/item/mine')
    void stack.push('/old')
    void stack.push('//elsewhere.example/nowhere')
    expect(shown()).toEqual(['/', '/item/mine', '/list', '*'])
  })

  test('a page that replaces another returns its result to the same opener', async () => {
    const { stack, shown } = open()
    const answer = stack.push('/item/1')
    const old = stack.pages.get().at(-1)
    stack.replace('/item/mine')
    expect(old?.life.alive).toBe(false)
    expect(shown()).toEqual(['/', '/item/mine'])
    stack.pop(true)
    expect(await answer).toBe(true)
  })

  test('showing the top page again replaces it instead of opening it twice', () => {
    const { stack } = open()
    stack.setRoutes([page('/'), { ...page('/item/:id'), build: ({ params }) => createElement('p', params) }], page('*'))
    const locations = () => stack.pages.get().flatMap(({ leaving, location }) => (leaving ? [] : [location]))
    for (const location of ['/item/1', '/item/2', '/item/2?from=banner']) stack.show(location)
    expect(locations()).toEqual(['/', '/item/1', '/item/2?from=banner'])
  })

  test('go closes all pages and sheets, and none of their openers keeps waiting', async () => {
    const { stack, shown } = open()
    const answers = [stack.push('/list'), stack.present(() => null), stack.push('/item/1'), stack.present(() => null)]
    stack.go('/list')
    expect(await Promise.all(answers)).toEqual([undefined, undefined, undefined, undefined])
    stack.settle(stack.pages.get().at(-1)?.key ?? '')
    expect(stack.pages.get()).toHaveLength(1)
    expect(shown()).toEqual(['/list'])
  })

  test('an overlay returns its first result when it is closed, and is drawn until it has disappeared', async () => {
    const { stack } = open()
    let overlay: Overlay<string> | undefined
    const answer = stack.present<string>((now) => {
      overlay = now
      return null
    })
    const drawn = () => {
      const entries = stack.pages.get()[0]?.overlays ?? []
      for (const entry of entries) entry.render(entry.overlay)
      return entries.map((entry) => entry.overlay.leaving)
    }
    expect(drawn()).toEqual([false])
    overlay?.close('yes')
    overlay?.close('no')
    expect(await answer).toBe('yes')
    expect(drawn()).toEqual([true])
    overlay?.gone()
    expect(drawn()).toEqual([])
  })

  test('a page knows whether it is open and on top, and which of its loads is the newest', () => {
    const { stack } = open()
    void stack.push('/list')
    const life = stack.pages.get().at(-1)?.life
    const ended = vi.fn()
    life?.onClose(ended)
    const first = life?.latest()
    const second = life?.latest()
    const other = life?.latest('other')
    expect([first?.(), second?.(), other?.()]).toEqual([false, true, true])
    void stack.push('/item/1')
    expect([life?.alive, life?.isCurrent()]).toEqual([true, false])
    life?.close()
    expect([life?.alive, second?.(), ended.mock.calls.length]).toEqual([false, false, 1])
  })
})

describe('the back key', () => {
  test('closes the top overlay, then asks the newest guard, then closes the page', async () => {
    const { stack, tab, shown } = open()
    void stack.push('/list')
    const asked: string[] = []
    let mayLeave = false
    const life = stack.pages.get().at(-1)?.life
    life?.onBack(() => asked.push('older') > 0)
    life?.onBack(() => asked.push('newer') > 0 && mayLeave)
    const sheet = stack.present(() => null)
    await settled()
    expect(tab.urls()).toEqual(['/', '/list', '/list'])
    await tab.press()
    expect(await sheet).toBeUndefined()
    expect(asked).toEqual([])
    await tab.press()
    expect(asked).toEqual(['newer'])
    expect(tab.urls()).toEqual(['/', '/list'])
    mayLeave = true
    await tab.press()
    expect(asked).toEqual(['newer', 'newer', 'older'])
    expect(shown()).toEqual(['/'])
    expect(tab.urls()).toEqual(['/'])
  })

  test('one press closes one page, however far the browser goes back', async () => {
    const { stack, tab, shown } = open()
    for (const location of ['/list', '/item/1', '/item/2']) void stack.push(location)
    await settled()
    await tab.press(3)
    expect(shown()).toEqual(['/', '/list', '/item/:id'])
    expect(tab.urls()).toEqual(['/', '/list', '/item/1'])
  })

  test('a page that the browser has already swiped away closes without an animation', async () => {
    const { stack, tab, shown } = open()
    void stack.push('/list')
    await settled()
    await tab.swipe()
    expect(shown()).toEqual(['/'])
    expect(stack.pages.get().at(-1)).toMatchObject({ leaving: true, presentation: 'instant' })
  })

  test('a history entry that the browser refused is added with the next change', async () => {
    const { stack, tab } = open()
    const refused = vi.spyOn(tab.host.history, 'pushState').mockImplementation(() => {
      throw new DOMException('more than 100 times per 10 seconds', 'SecurityError')
    })
    void stack.push('/list')
    await settled()
    refused.mockRestore()
    void stack.push('/item/1')
    await settled()
    expect(tab.urls()).toEqual(['/', '/list', '/item/1'])
  })

  test('moveTo changes the address of its page, also below a sheet', async () => {
    const { stack, tab } = open()
    void stack.push('/item/1')
    void stack.present(() => null)
    await settled()
    stack.pages.get().at(-1)?.life.moveTo('/item/2')
    await settled()
    expect(tab.urls()).toEqual(['/', '/item/2', '/item/2'])
    await tab.press()
    expect(tab.urls()).toEqual(['/', '/item/2'])
  })

  test('asks the guard of the last page on every press', async () => {
    const { stack, tab, shown } = open()
    const guard = vi.fn(() => false)
    stack.pages.get()[0]?.life.onBack(guard)
    await settled()
    await tab.press()
    await tab.press()
    expect(guard).toHaveBeenCalledTimes(2)
    expect(shown()).toEqual(['/'])
  })

  test('asks the guard of the last page only once if the page may be left', async () => {
    const { stack, tab } = open()
    const guard = vi.fn(async () => (await stack.present<boolean>(() => null)) === true)
    stack.pages.get()[0]?.life.onBack(guard)
    await settled()
    await tab.press()
    stack.pages.get()[0]?.overlays[0]?.overlay.close(true)
    await settled()
    expect(guard).toHaveBeenCalledOnce()
  })

  test('entries that the browser would skip are replaced at the next touch, also after a reload', async () => {
    const tab = fakeTab()
    tab.userActivation.isActive = false
    const first = open(tab)
    void first.stack.push('/list')
    await settled()
    expect([tab.urls(), tab.isSkipped()]).toEqual([['/', '/list'], true])
    tab.reload()
    const { stack } = open(tab)
    await tab.touch()
    expect([tab.urls(), tab.isSkipped()]).toEqual([['/', '/list'], false])
    tab.userActivation.isActive = false
    void stack.present(() => null)
    await settled()
    tab.userActivation.isActive = true
    void stack.push('/item/1')
    await settled()
    await tab.press()
    expect([tab.urls(), tab.isSkipped()]).toEqual([['/', '/list', '/list'], false])
  })

  test('history entries of a frame are removed when its page is replaced', async () => {
    const { stack, tab } = open()
    void stack.push('/list')
    void stack.pushPage('another site', { hasSteps: true })
    await settled()
    for (let step = 0; step < 2; step++) tab.stepInFrame()
    stack.replace('/item/1')
    await vi.waitFor(() => expect(tab.urls()).toEqual(['/', '/list', '/item/1']))
  })

  test('does nothing while holdBack is on', async () => {
    const { stack, tab, shown } = open()
    const guard = vi.fn(() => false)
    stack.holdBack(true)
    await settled()
    await tab.press()
    void stack.push('/list')
    await settled()
    await tab.press()
    expect(shown()).toEqual(['/', '/list'])
    stack.pages.get()[0]?.life.onBack(guard)
    stack.holdBack(false)
    await tab.press()
    expect(shown()).toEqual(['/'])
    expect(guard).not.toHaveBeenCalled()
  })

  test('after a reload only the top page is open, and back opens the page before it', async () => {
    const first = open()
    void first.stack.push('/list?tab=2', { id: '7', live: () => true, words: '话'.repeat(600) })
    void first.stack.push('/item/1')
    await settled()
    first.tab.reload()
    const again = open(first.tab)
    await settled()
    expect(again.shown()).toEqual(['/item/:id'])
    expect(again.stack.canPop()).toBe(true)
    await again.tab.press()
    expect(again.shown()).toEqual(['/list'])
    expect(built.at(-1)).toMatchObject({ query: { tab: '2' } })
    expect(built.at(-1)?.args).toEqual({ id: '7' })
  })

  test('after a reload, closing a page twice goes back to its opener only once', async () => {
    const first = open()
    void first.stack.push('/item/1')
    void first.stack.push('/list')
    await settled()
    first.tab.reload()
    const { stack, tab, shown } = open(first.tab)
    stack.pages.get()[0]?.life.onBack(() => true)
    await settled()
    void stack.back()
    stack.pop('saved')
    await settled()
    expect([shown(), tab.urls()]).toEqual([['/item/:id'], ['/', '/item/1']])
  })

  test('a page that loses its required argument in a reload is replaced by its opener', async () => {
    const first = open()
    void first.stack.push('/item/1')
    void first.stack.push('/chat', ['live'])
    await settled()
    first.tab.reload()
    const { stack } = open(first.tab)
    await settled()
    expect(stack.pages.get().map(({ location }) => location)).toEqual(['/item/1'])
    expect(first.tab.urls()).toEqual(['/', '/item/1'])
  })

  test('a reload keeps the plain data of arguments, also below a sheet, but not for pages with forgetsArgs', async () => {
    const first = open()
    void first.stack.push('/chat', 'agent')
    void first.stack.pushPage('a picture')
    void first.stack.present(() => null)
    await settled()
    first.tab.reload()
    const again = open(first.tab)
    expect([again.shown(), built.at(-1)?.args]).toEqual([['/chat'], 'agent'])
    void again.stack.push('/call', 'agent')
    await settled()
    again.tab.reload()
    expect(open(first.tab).shown()).toEqual(['/call'])
    expect(built.at(-1)?.args).toBeUndefined()
  })

  test('after a reload, the result of a page still reaches the page below when that starts to listen', async () => {
    const first = open()
    void first.stack.push('/item/1')
    void first.stack.push('/list')
    await settled()
    first.tab.reload()
    const { stack } = open(first.tab)
    stack.pop('picked')
    const take = vi.fn()
    stack.pages.get()[0]?.life.answers.hear('/list', take)
    expect(take.mock.calls).toEqual([['picked']])
  })

  test('before the routes are set, pages keep the address and can be closed', async () => {
    const tab = fakeTab('/list?tab=2')
    const stack = createStack()
    followInHistory(stack, tab.host)
    void stack.pushPage('consent')
    const terms = stack.pushPage('terms')
    await settled()
    expect(tab.urls()).toEqual(['/list?tab=2', '/list?tab=2'])
    await tab.press()
    expect(await terms).toBeUndefined()
    stack.openAddress('/list')
    expect(stack.pages.get().filter((entry) => !entry.leaving)).toMatchObject([{ view: 'consent' }])
  })
})
