/*
 * Runs the page stack in a real browser, because layout, focus, animations and the time between
 * taps decide the results. Before each test the shared router gets its routes and goes to the
 * list, and `arrived` waits until no page is opening or closing. The corner buttons of the pages
 * lie at the same place, so one position can be tapped while pages change beneath it. The pauses
 * are part of what is tested: 350 to 400 ms make a slow double tap, and about 600 ms after a tap
 * the place can be used again.
 */
import { useEffect, useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page as screen, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { middleOf, press, release, tap } from '../testTaps'
import { followInHistory } from './browserHistory'
import { useBackGuard, useIsCurrent, usePage, usePageHolder } from './hooks'
import { PageStack } from './PageStack'
import { stack as router, stack } from './router'
import type { Overlay, RouteEntry } from './types'

const log: string[] = []

/** The buttons of all pages are in the same place. */
const IN_CORNER = { position: 'absolute', top: 0, left: 0, width: 100, height: 50 } as const

/**
 * The effect has no dependencies, so after the first render its log entries tell when the stack
 * pauses and resumes the page. `count` and the scroll position show whether the page was kept or
 * built anew.
 */
function List() {
  const [count, setCount] = useState(0)
  const isCurrent = useIsCurrent()
  useEffect(() => {
    log.push('list is seen')
    return () => {
      log.push('list rests')
    }
  }, [])
  return (
    <div data-testid="list" data-current={isCurrent} style={{ height: '100%', overflow: 'auto' }}>
      <button type="button" style={IN_CORNER} onClick={() => setCount(count + 1)}>
        count {count}
      </button>
      <div style={{ height: 5000 }} />
    </div>
  )
}

/**
 * The holder logs when the page is closed for good, as opposed to paused. The guard answers with
 * the drawer's state from before the call: the first "back" shuts the drawer and gets false, so
 * the page stays, and the next one gets true.
 */
function Item() {
  const page = usePage()
  const holder = usePageHolder((own) => {
    own.onClose(() => log.push('item closed'))
    return { name: own.location }
  })
  const [isDrawerOpen, setDrawerOpen] = useState(true)
  useBackGuard(() => {
    setDrawerOpen(false)
    return !isDrawerOpen
  })
  return (
    <div data-testid="item" data-drawer={isDrawerOpen}>
      {holder.name}
      <input aria-label="words" />
      <button type="button" style={IN_CORNER} onClick={() => page.close('picked')}>
        pick
      </button>
    </div>
  )
}

/**
 * The words are the keys, so the other buttons remain the same elements when one is removed and
 * move up. After a tap on 'one', the button 'two' lies under the finger.
 */
function Words() {
  const [words, setWords] = useState(['one', 'two', 'three'])
  return words.map((word) => (
    <button key={word} type="button" onClick={() => setWords((all) => all.filter((other) => other !== word))}>
      {word}
    </button>
  ))
}

function Broken(): never {
  throw new Error('broken page')
}

const entry = (pattern: string, view: React.ReactNode): RouteEntry => ({
  pattern,
  presentation: 'standard',
  build: () => view,
})

/**
 * Only the animations of the element itself, not those of its children. A page that isn't there
 * has none.
 */
const animationsOf = (element: Element | null) => element?.getAnimations() ?? []
const pageAt = (location: string) => document.querySelector(`[data-location="${location}"]`)
/**
 * A closing page stays in `pages` until it has gone, so both conditions are needed.
 */
const arrived = () => vi.waitFor(() => expect(stack.pages.get().every((it) => it.arrived && !it.leaving)).toBe(true))

beforeEach(async () => {
  log.length = 0
  document.body.style.height = '100vh'
  stack.setRoutes(
    [entry('/list', <List />), entry('/item/:id', <Item />), entry('/words', <Words />), entry('/broken', <Broken />)],
    entry('*', null),
  )
  router.go('/list')
  await render(
    <div style={{ height: 600 }}>
      <PageStack
        stack={stack}
        failed={({ leave }) => (
          <button type="button" onClick={leave}>
            way back
          </button>
        )}
      />
    </div>,
  )
  await arrived()
})
afterEach(() => {
  router.go('/list')
})

test('a covered page is paused, and keeps its scroll position and state', async () => {
  await screen.getByText('count 0').click()
  const list = document.querySelector('[data-testid=list]') as HTMLElement
  list.scrollTop = 1234
  // Drops the entry of the first render, so that the log holds only what the push and the pop
  // cause.
  log.length = 0
  const answer = router.push('/item/1')
  await vi.waitFor(() => expect(pageAt('/item/1')).not.toBeNull())
  expect(list.dataset.current).toBe('false')
  // The point (5, 5) is inside the list's corner button, which is 100 by 50, so a hit on the list
  // would mean that the new page doesn't cover it.
  expect(list.contains(document.elementFromPoint(5, 5))).toBe(false)
  const far = { transform: 'translateX(-30%)' }
  const [under] = animationsOf(pageAt('/list'))
  expect((under?.effect as KeyframeEffect | undefined)?.getKeyframes().at(-1)).toMatchObject(far)
  expect(under?.effect?.getTiming().duration).toBe(320)
  await arrived()
  await vi.waitFor(() => expect(document.activeElement).toBe(pageAt('/item/1')))
  expect(log).toEqual(['list rests'])
  // the buttons are in the same place, so a quick tap would count as a double tap
  await pass(450)
  await screen.getByText('pick').click()
  expect(await answer).toBe('picked')
  await arrived()
  expect(log).toEqual(['list rests', 'item closed', 'list is seen'])
  expect([list.scrollTop, list.textContent, list.isConnected]).toEqual([1234, 'count 1', true])
  expect(list.contains(document.elementFromPoint(5, 5))).toBe(true)
  // An animation left behind could keep the list shifted to the side.
  expect(animationsOf(pageAt('/list'))).toEqual([])
})

/**
 * `unreachable` throws, so a missing button fails the test here and the result needs no null
 * check.
 */
const buttonAt = (location: string) => pageAt(location)?.querySelector('button') ?? expect.unreachable()
const pass = (time: number) => new Promise((done) => setTimeout(done, time))

test('a touch that began before a page opened does nothing on that page', async () => {
  const corner = middleOf(buttonAt('/list'))
  // Pressed on the list's button, released over the item's 'pick'. A click there would close the
  // item, so `canPop` tells whether one got through.
  press(...corner)
  void router.push('/item/7')
  await arrived()
  release(...corner)
  expect(router.canPop()).toBe(true)
})

test('a second tap while a sheet is closing does nothing on the page below', async () => {
  const corner = middleOf(buttonAt('/list'))
  void router.present((overlay) => (
    <button type="button" data-testid="sheet" style={IN_CORNER} onClick={() => overlay.close()}>
      close
    </button>
  ))
  const sheet = () => document.querySelector<HTMLElement>('[data-testid=sheet]')
  await vi.waitFor(() => expect(sheet()).not.toBeNull())
  tap(corner)
  // longer than a double tap, but the sheet is still closing
  await pass(600)
  // Lets the next tap fall through the sheet onto the list. Without this the sheet itself would
  // catch it, and the test would say nothing about the page below.
  sheet()?.style.setProperty('pointer-events', 'none')
  tap(corner)
  // Gives React time to show a wrong click before the count is read.
  await pass(0)
  expect(buttonAt('/list').textContent).toBe('count 0')
  // From the middle at 50 this is 95, still on the button of width 100, but far enough from the
  // last taps to count as a new one.
  tap([corner[0] + 45, corner[1]])
  await vi.waitFor(() => expect(buttonAt('/list').textContent).toBe('count 1'))
})

test('a slow double tap that closes a page does nothing below, but "back" can be tapped several times', async () => {
  for (const location of ['/item/1', '/item/2']) {
    void router.push(location)
    await arrived()
  }
  // "back" buttons can have different names
  buttonAt('/item/2').ariaLabel = '返回桌面'
  // Both names begin with 返回, which is what the two labels have in common.
  buttonAt('/item/1').ariaLabel = '返回'
  const corner = middleOf(buttonAt('/list'))
  // The first two taps close item 2 and item 1. The third hits the list's button, which isn't a
  // "back" button, so the count must stay at 0.
  for (let count = 0; count < 3; count++) {
    tap(corner)
    // the page has closed by now
    await pass(350)
  }
  expect([router.canPop(), buttonAt('/list').textContent]).toEqual([false, 'count 0'])
})

test('"back" also counts while the last page is still closing', async () => {
  for (const location of ['/item/1', '/item/2']) {
    void router.push(location)
    await arrived()
    buttonAt(location).ariaLabel = '返回'
  }
  const corner = middleOf(buttonAt('/list'))
  for (let count = 0; count < 2; count++) {
    tap(corner)
    // as on a busy phone
    await vi.waitFor(() => expect(animationsOf(pageAt('/item/2'))).not.toEqual([]), { interval: 5 })
    // At half speed the closing takes twice as long, so item 2 is still moving when the second tap
    // comes 350 ms later. That tap must close item 1.
    for (const move of animationsOf(pageAt('/item/2'))) move.playbackRate = 0.5
    await pass(350)
  }
  expect(router.canPop()).toBe(false)
})

test('the second tap of a slow double tap does nothing on the page that the first one opened', async () => {
  const corner = middleOf(buttonAt('/list'))
  tap(corner)
  void router.push('/item/6')
  await pass(400)
  tap(corner)
  expect(router.canPop()).toBe(true)
  await arrived()
  await pass(200)
  // At least 600 ms after the first tap the same place works again, and 'pick' closes the page.
  tap(corner)
  expect(router.canPop()).toBe(false)
})

test('a slow double tap that closes a page does nothing below, also after a reload', async () => {
  const left = { keptArgs: undefined, isPage: true }
  // Fills the stack as a reload does: the pages are taken over by location, and nothing was pushed
  // or tapped before.
  stack.inherit(['/list', '/item/1'].map((location) => ({ ...left, key: location, location })))
  stack.reopen()
  await vi.waitFor(() => expect(pageAt('/item/1')).not.toBeNull())
  await arrived()
  const corner = middleOf(buttonAt('/item/1'))
  tap(corner)
  await pass(400)
  tap(corner)
  await pass(100)
  expect(buttonAt('/list').textContent).toBe('count 0')
})

test('the second tap of a slow double tap that closed a sheet does nothing on the page below', async () => {
  // Reports the end of the closing in the same call, so no closing sheet covers the list when the
  // second tap comes. Only the time since the first tap can hold it back.
  const closeAtOnce = (overlay: Overlay) => {
    overlay.close()
    overlay.gone()
  }
  void router.present((overlay) => (
    <button type="button" data-testid="sheet" style={IN_CORNER} onClick={() => closeAtOnce(overlay)} />
  ))
  const sheet = () => document.querySelector('[data-testid=sheet]')
  await vi.waitFor(() => expect(sheet()).not.toBeNull())
  const corner = middleOf(buttonAt('/list'))
  tap(corner)
  await pass(350)
  tap(corner)
  await pass(300)
  expect([sheet(), buttonAt('/list').textContent]).toEqual([null, 'count 0'])
  // This is 650 ms after the first tap but only 300 ms after the ignored one, so an ignored tap
  // must not start the waiting time again.
  tap(corner)
  await vi.waitFor(() => expect(buttonAt('/list').textContent).toBe('count 1'))
})

test('a slow double tap that removes an entry leaves the next one, which moves to its place', async () => {
  void router.push('/words')
  await arrived()
  const words = () => [...(pageAt('/words')?.querySelectorAll('button') ?? [])].map(({ textContent }) => textContent)
  const first = middleOf(buttonAt('/words'))
  tap(first)
  await vi.waitFor(() => expect(words()).toHaveLength(2))
  await pass(350)
  // 'two' has moved to this place by now and would be removed without having been aimed at.
  tap(first)
  await pass(200)
  expect(words()).toEqual(['two', 'three'])
  tap(first)
  await vi.waitFor(() => expect(words()).toHaveLength(1))
})

test('a tap that a busy phone notices late does not press what has appeared meanwhile', async () => {
  void router.push('/words')
  await arrived()
  const words = () => pageAt('/words')?.querySelectorAll('button')
  const first = middleOf(buttonAt('/words'))
  tap(first)
  // longer than a double tap
  await pass(600)
  press(...first, 110)
  release(...first)
  await pass(100)
  expect(words()).toHaveLength(2)
  // Comes only 100 ms after the tap that was turned down, which therefore must not block the next
  // one.
  tap(first)
  await vi.waitFor(() => expect(words()).toHaveLength(1))
})

test('buttons that stay where they are can be tapped as fast as the user likes', async () => {
  const corner = middleOf(buttonAt('/list'))
  for (let count = 1; count <= 3; count++) {
    tap(corner)
    // Goes on as soon as the new count is shown. The text of the button changes with every tap, so
    // a changed text alone must not make it ignore the next.
    await vi.waitFor(() => expect(buttonAt('/list').textContent).toBe(`count ${count}`), { interval: 5 })
  }
})

test.each([
  ['aria-label', 'follow', 'following'],
  ['aria-pressed', 'false', 'true'],
  ['aria-expanded', 'false', 'true'],
])(
  "a slow double tap on a button that then does the opposite doesn't undo the first tap: %s",
  async (name, off, on) => {
    const button = buttonAt('/list')
    // Changes the attribute during the click, as a toggle does. The second tap would then mean the
    // opposite of what the user saw.
    const follow = vi.fn(() => button.setAttribute(name, on))
    button.setAttribute(name, off)
    button.addEventListener('click', follow)
    tap(button)
    await pass(350)
    tap(button)
    expect(follow).toHaveBeenCalledTimes(1)
    // 350 + 500 = 850 ms after the first tap the button must work again, now with its new meaning.
    await pass(500)
    tap(button)
    expect(follow).toHaveBeenCalledTimes(2)
  },
)

test('neighbours can be tapped as fast as the user likes', async () => {
  void router.push('/words')
  await arrived()
  const row = pageAt('/words') ?? expect.unreachable()
  const pressed: (string | null)[] = []
  const press = (event: Event) => {
    event.stopPropagation()
    const button = event.target as Element
    button.ariaPressed = 'true'
    pressed.push(button.textContent)
  }
  // Listens in the capture phase and stops the event there, so React's `onClick` never runs and no
  // word is removed. The buttons keep their places while `ariaPressed` changes on each one tapped.
  row.addEventListener('click', press, true)
  for (const button of row.querySelectorAll('button')) tap(button)
  expect(pressed).toEqual(['one', 'two', 'three'])
})

test('fadeTo fades the old page out over the new one, then removes it', async () => {
  const old = pageAt('/list')
  router.fadeTo('/item/4')
  await vi.waitFor(() => expect(pageAt('/item/4')?.querySelector('button')).not.toBeNull())
  // As the last sibling the old page is painted over the new one, which stands still below while
  // the old one fades.
  expect(old?.nextElementSibling).toBeNull()
  expect(animationsOf(old).map(({ effect }) => effect?.getTiming().duration)).toEqual([420])
  expect(animationsOf(pageAt('/item/4'))).toEqual([])
  await arrived()
  expect([old?.isConnected, router.canPop()]).toEqual([false, false])
})

test('a touch that began on a closing page does nothing on the next one', async () => {
  const corner = middleOf(buttonAt('/list'))
  const old = pageAt('/list')
  router.fadeTo('/item/5')
  // The shield marks a page that is closing. Pressing earlier would test a touch on a page still
  // in use.
  await vi.waitFor(() => expect(old?.querySelector('[data-shield]')).not.toBeNull())
  press(...corner)
  await arrived()
  const closed = vi.fn()
  buttonAt('/item/5').addEventListener('click', closed)
  release(...corner)
  expect(closed).not.toHaveBeenCalled()
  tap(corner)
  expect(closed).toHaveBeenCalledOnce()
})

test('a closing page takes no more typed text', async () => {
  void router.push('/item/8')
  await arrived()
  const field = document.querySelector<HTMLInputElement>('[data-testid=item] input')
  field?.focus()
  await userEvent.keyboard('kept')
  router.pop()
  // Polls quickly, because the shield is there only while the page closes.
  await vi.waitFor(() => expect(pageAt('/item/8')?.querySelector('[data-shield]')).not.toBeNull(), { interval: 5 })
  await userEvent.keyboard('lost')
  await vi.waitFor(() => expect(pageAt('/list')?.contains(document.activeElement)).toBe(true))
  const below = document.activeElement
  await userEvent.keyboard('lost')
  // as a chat does when the user may type again
  field?.focus()
  // The variable still refers to the field of the closed page. Focusing it must neither move the
  // focus away from the list nor let the text in.
  await userEvent.keyboard('lost')
  expect([field?.value, document.activeElement]).toEqual(['kept', below])
})

test('the focus returns to the element that opened a page or a menu, even after quick changes', async () => {
  const row = pageAt('/list')?.querySelector('button')
  // A page that has the focus itself is named by its location, any other element by its text.
  const nameOfFocused = () =>
    document.activeElement?.getAttribute('data-location') ?? document.activeElement?.textContent
  const isFocused = (name: string) => vi.waitFor(() => expect(nameOfFocused()).toBe(name), { interval: 5 })
  row?.focus()
  void router.push('/item/9')
  await isFocused('/item/9')
  router.pop()
  // The push has to come while item 9 is still closing, so that returning the focus and moving it
  // to item 10 overlap.
  await vi.waitFor(() => expect(pageAt('/item/9')?.querySelector('[data-shield]')).not.toBeNull(), { interval: 1 })
  void router.push('/item/10')
  await isFocused('/item/10')
  router.pop()
  // Item 10 was opened before the focus was back, yet it must return to the button that had it
  // before item 9.
  await isFocused('count 0')

  // a menu that opens something else
  let menu: Overlay | undefined
  const openMenu = async () => {
    void router.present((overlay) => {
      menu = overlay
      return (
        <button type="button" ref={(button) => button?.focus()}>
          open
        </button>
      )
    })
    await isFocused('open')
  }
  await openMenu()
  menu?.close()
  menu?.gone()
  await isFocused('count 0')
  await openMenu()
  menu?.close()
  // Opened between `close` and `gone`: the end of the menu must not pull the focus back from the
  // new page, but the row must get it once that page is closed.
  void router.push('/item/11')
  menu?.gone()
  await isFocused('/item/11')
  router.pop()
  await isFocused('count 0')

  // an overlay that opens together with its page
  void router.push('/item/12')
  // Opened without waiting for item 12 to take the focus. When the menu goes, the focus belongs to
  // that page and not to the list's button, which had it before.
  await openMenu()
  menu?.close()
  menu?.gone()
  await isFocused('/item/12')
})

test("back asks the page's back guard before it closes the page", async () => {
  followInHistory(stack, window)
  void router.push('/item/2')
  await arrived()
  history.back()
  await vi.waitFor(() => expect(document.querySelector('[data-drawer=false]')).not.toBeNull())
  expect(router.canPop()).toBe(true)
  // `history.back()` changes the address even if the guard keeps the page, so the address has to
  // be put back. Otherwise the next "back" would start from the wrong entry.
  await vi.waitFor(() => expect(location.pathname).toBe('/item/2'))
  history.back()
  await vi.waitFor(() => expect(router.canPop()).toBe(false))
  await vi.waitFor(() => expect(location.pathname).toBe('/list'))
})

test('a page that throws an error can be left, and the page below still works', async () => {
  // React reports the error of the broken page on the console, which would clutter the test
  // output.
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  void router.push('/broken')
  await screen.getByText('way back').click()
  await arrived()
  expect(document.querySelector('[data-testid=list]')).not.toBeNull()
  expect(router.canPop()).toBe(false)
  error.mockRestore()
})
