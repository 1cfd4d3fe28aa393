import { useEffect, useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page as screen, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { followInHistory } from './browserHistory'
import { useBackGuard, useIsCurrent, usePage, usePageHolder } from './hooks'
import { PageStack } from './PageStack'
import { stack as router, stack } from './router'
import type { Overlay, RouteEntry } from './types'

const log: string[] = []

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
      <button type="button" onClick={() => setCount(count + 1)}>
        count {count}
      </button>
      <div style={{ height: 5000 }} />
    </div>
  )
}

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
      <button type="button" onClick={() => page.close('picked')}>
        pick
      </button>
    </div>
  )
}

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

const animationsOf = (element: Element | null) => element?.getAnimations() ?? []
const pageAt = (location: string) => document.querySelector(`[data-location="${location}"]`)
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
  log.length = 0
  const answer = router.push('/item/1')
  await vi.waitFor(() => expect(pageAt('/item/1')).not.toBeNull())
  expect(list.dataset.current).toBe('false')
  expect(list.contains(document.elementFromPoint(5, 5))).toBe(false)
  const far = { transform: 'translateX(-30%)' }
  const [under] = animationsOf(pageAt('/list'))
  expect((under?.effect as KeyframeEffect | undefined)?.getKeyframes().at(-1)).toMatchObject(far)
  expect(under?.effect?.getTiming().duration).toBe(320)
  await arrived()
  await vi.waitFor(() => expect(document.activeElement).toBe(pageAt('/item/1')))
  expect(log).toEqual(['list rests'])
  await screen.getByText('pick').click()
  expect(await answer).toBe('picked')
  await arrived()
  expect(log).toEqual(['list rests', 'item closed', 'list is seen'])
  expect([list.scrollTop, list.textContent, list.isConnected]).toEqual([1234, 'count 1', true])
  expect(list.contains(document.elementFromPoint(5, 5))).toBe(true)
  expect(animationsOf(pageAt('/list'))).toEqual([])
})

test('the second of two quick taps does nothing on the page that the first one opened', async () => {
  const tap = (location: string) => pageAt(location)?.querySelector('button')?.click()
  tap('/list')
  void router.push('/item/3')
  await vi.waitFor(() => expect(pageAt('/item/3')).not.toBeNull(), { interval: 10 })
  tap('/item/3')
  expect(router.canPop()).toBe(true)
  await arrived()
  // nobody taps something on the new page sooner
  await new Promise((done) => setTimeout(done, 200))
  tap('/item/3')
  expect(router.canPop()).toBe(false)
})

/** A tap. On a busy phone the click comes late, to whatever is there by then. */
const press = (element: Element | null | undefined, x = 200) =>
  element?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientX: x }))
const release = (element: Element | null | undefined, x = 200) =>
  element?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1, clientX: x }))

test('a touch that began before a page opened does nothing on that page', async () => {
  press(pageAt('/list')?.querySelector('button'))
  void router.push('/item/7')
  await arrived()
  release(pageAt('/item/7')?.querySelector('button'))
  expect(router.canPop()).toBe(true)
})

test('a second tap while a sheet is closing does nothing on the page below', async () => {
  void router.present((overlay) => (
    <button type="button" data-testid="sheet" onClick={() => overlay.close()}>
      close
    </button>
  ))
  await vi.waitFor(() => expect(document.querySelector('[data-testid=sheet]')).not.toBeNull())
  const close = document.querySelector('[data-testid=sheet]')
  press(close)
  release(close)
  // longer than a double tap, but the sheet is still closing
  await new Promise((done) => setTimeout(done, 400))
  const count = pageAt('/list')?.querySelector('button')
  press(count)
  release(count)
  await new Promise((done) => setTimeout(done))
  expect(count?.textContent).toBe('count 0')
  press(count, 300)
  release(count, 300)
  await vi.waitFor(() => expect(count?.textContent).toBe('count 1'))
})

test('a slow double tap that closes a page does nothing below, but "back" can be tapped several times', async () => {
  for (const location of ['/item/1', '/item/2']) {
    void router.push(location)
    await arrived()
  }
  const buttons = ['/item/2', '/item/1', '/list'].map((location) => pageAt(location)?.querySelector('button'))
  // "back" buttons can have different names
  buttons[0]?.setAttribute('aria-label', '返回桌面')
  buttons[1]?.setAttribute('aria-label', '返回')
  for (const button of buttons) {
    press(button)
    release(button)
    // the page has closed by now
    await new Promise((done) => setTimeout(done, 350))
  }
  expect([router.canPop(), buttons.at(-1)?.textContent]).toEqual([false, 'count 0'])
})

test('"back" also counts while the last page is still closing', async () => {
  for (const location of ['/item/1', '/item/2']) {
    void router.push(location)
    await arrived()
  }
  const buttons = ['/item/2', '/item/1'].map((location) => pageAt(location)?.querySelector('button'))
  for (const button of buttons) {
    press(button)
    release(button)
    // as on a busy phone
    await vi.waitFor(() => expect(animationsOf(pageAt('/item/2'))).not.toEqual([]), { interval: 5 })
    for (const move of animationsOf(pageAt('/item/2'))) move.playbackRate = 0.2
    await new Promise((done) => setTimeout(done, 350))
  }
  expect(router.canPop()).toBe(false)
})

test('the second tap of a slow double tap does nothing on the page that the first one opened', async () => {
  const [first, second] = ['/list', '/item/6']
  press(pageAt(first)?.querySelector('button'))
  release(pageAt(first)?.querySelector('button'))
  void router.push(second)
  await new Promise((done) => setTimeout(done, 400))
  press(pageAt(second)?.querySelector('button'))
  release(pageAt(second)?.querySelector('button'))
  expect(router.canPop()).toBe(true)
  await arrived()
  await new Promise((done) => setTimeout(done, 200))
  press(pageAt(second)?.querySelector('button'))
  release(pageAt(second)?.querySelector('button'))
  expect(router.canPop()).toBe(false)
})

test('a slow double tap that closes a page does nothing below, also after a reload', async () => {
  const left = { keptArgs: undefined, isPage: true }
  stack.inherit(['/list', '/item/1'].map((location) => ({ ...left, key: location, location })))
  stack.reopen()
  await vi.waitFor(() => expect(pageAt('/item/1')).not.toBeNull())
  for (const location of ['/item/1', '/list']) {
    const button = pageAt(location)?.querySelector('button')
    press(button)
    release(button)
    await new Promise((done) => setTimeout(done, 400))
  }
  expect(pageAt('/list')?.querySelector('button')?.textContent).toBe('count 0')
})

test('the second tap of a slow double tap that closed a sheet does nothing on the page below', async () => {
  const closeAtOnce = (overlay: Overlay) => {
    overlay.close()
    overlay.gone()
  }
  void router.present((overlay) => <button type="button" data-testid="sheet" onClick={() => closeAtOnce(overlay)} />)
  const sheet = () => document.querySelector('[data-testid=sheet]')
  await vi.waitFor(() => expect(sheet()).not.toBeNull())
  press(sheet())
  release(sheet())
  const count = pageAt('/list')?.querySelector('button')
  const before = count?.textContent
  await new Promise((done) => setTimeout(done, 350))
  press(count)
  release(count)
  await new Promise((done) => setTimeout(done, 300))
  expect([sheet(), count?.textContent]).toEqual([null, before])
  press(count)
  release(count)
  await vi.waitFor(() => expect(count?.textContent).not.toBe(before))
})

test('a slow double tap that removes an entry leaves the next one, which moves to its place', async () => {
  void router.push('/words')
  await arrived()
  const words = () => [...(pageAt('/words')?.querySelectorAll('button') ?? [])]
  const tapFirst = () => {
    const [word] = words()
    press(word)
    release(word)
  }
  tapFirst()
  await vi.waitFor(() => expect(words()).toHaveLength(2))
  await new Promise((done) => setTimeout(done, 350))
  tapFirst()
  await new Promise((done) => setTimeout(done, 200))
  expect(words().map(({ textContent }) => textContent)).toEqual(['two', 'three'])
  tapFirst()
  await vi.waitFor(() => expect(words()).toHaveLength(1))
})

test('fadeTo fades the old page out over the new one, then removes it', async () => {
  const old = pageAt('/list')
  router.fadeTo('/item/4')
  await vi.waitFor(() => expect(pageAt('/item/4')?.querySelector('button')).not.toBeNull())
  expect(old?.nextElementSibling).toBeNull()
  expect(animationsOf(old).map(({ effect }) => effect?.getTiming().duration)).toEqual([420])
  expect(animationsOf(pageAt('/item/4'))).toEqual([])
  await arrived()
  expect([old?.isConnected, router.canPop()]).toEqual([false, false])
})

test('a touch that began on a closing page does nothing on the next one', async () => {
  const old = pageAt('/list')
  router.fadeTo('/item/5')
  await vi.waitFor(() => expect(old?.querySelector('[data-shield]')).not.toBeNull())
  press(old?.querySelector('[data-shield]'))
  await arrived()
  const pick = pageAt('/item/5')?.querySelector('button')
  const closed = vi.fn()
  pick?.addEventListener('click', closed)
  release(pick)
  expect(closed).not.toHaveBeenCalled()
  press(pick)
  release(pick)
  expect(closed).toHaveBeenCalledOnce()
})

test('a closing page takes no more typed text', async () => {
  void router.push('/item/8')
  await arrived()
  const field = document.querySelector<HTMLInputElement>('[data-testid=item] input')
  field?.focus()
  await userEvent.keyboard('kept')
  router.pop()
  await vi.waitFor(() => expect(pageAt('/item/8')?.querySelector('[data-shield]')).not.toBeNull(), { interval: 5 })
  await userEvent.keyboard('lost')
  await vi.waitFor(() => expect(pageAt('/list')?.contains(document.activeElement)).toBe(true))
  const below = document.activeElement
  await userEvent.keyboard('lost')
  // as a chat does when the user may type again
  field?.focus()
  await userEvent.keyboard('lost')
  expect([field?.value, document.activeElement]).toEqual(['kept', below])
})

test('the focus returns to the element that opened a page or a menu, even after quick changes', async () => {
  const row = pageAt('/list')?.querySelector('button')
  const nameOfFocused = () =>
    document.activeElement?.getAttribute('data-location') ?? document.activeElement?.textContent
  const isFocused = (name: string) => vi.waitFor(() => expect(nameOfFocused()).toBe(name), { interval: 5 })
  row?.focus()
  void router.push('/item/9')
  await isFocused('/item/9')
  router.pop()
  await vi.waitFor(() => expect(pageAt('/item/9')?.querySelector('[data-shield]')).not.toBeNull(), { interval: 1 })
  void router.push('/item/10')
  await isFocused('/item/10')
  router.pop()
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
  void router.push('/item/11')
  menu?.gone()
  await isFocused('/item/11')
  router.pop()
  await isFocused('count 0')

  // an overlay that opens together with its page
  void router.push('/item/12')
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
  await vi.waitFor(() => expect(location.pathname).toBe('/item/2'))
  history.back()
  await vi.waitFor(() => expect(router.canPop()).toBe(false))
  await vi.waitFor(() => expect(location.pathname).toBe('/list'))
})

test('a page that throws an error can be left, and the page below still works', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  void router.push('/broken')
  await screen.getByText('way back').click()
  await arrived()
  expect(document.querySelector('[data-testid=list]')).not.toBeNull()
  expect(router.canPop()).toBe(false)
  error.mockRestore()
})
