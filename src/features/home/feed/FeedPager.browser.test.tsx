/*
 * Checks in a real browser how FeedPager scrolls, since layout and scroll snapping decide the
 * result. One test changes the pages around the current one, the other turns the wheel.
 */
import '@/ui/base.css'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { FeedPager } from './FeedPager'

const HEIGHT = 600

test('the pager shows the given page when others are added or removed, and reports no page change', async () => {
  const onPageChanged = vi.fn()
  // Each letter of `keys` is a page, so view('acd', 1) asks for c.
  const view = (keys: string, index: number) => (
    <div style={{ height: HEIGHT }}>
      <FeedPager index={index} pageKey={keys[index]} onPageChanged={onPageChanged}>
        {[...keys].map((key) => (
          <section key={key}>{key}</section>
        ))}
      </FeedPager>
    </div>
  )
  const { container, rerender } = await render(view('abcd', 1))
  const strip = container.querySelector('[data-testid=feed-pager]') as HTMLElement
  // Gives scrolling and the observer time to finish, then returns the nearest page and how far the
  // strip is from a page's edge; 0 means that no page is cut.
  const settled = async () => {
    await new Promise((resolve) => setTimeout(resolve, 120))
    const page = strip.children[Math.round(strip.scrollTop / HEIGHT)]
    return [page?.textContent, strip.scrollTop % HEIGHT]
  }
  expect(await settled()).toEqual(['b', 0])
  // The index stays 1 although b is gone, so only the new pageKey tells the pager to act.
  await rerender(view('acd', 1))
  expect(await settled()).toEqual(['c', 0])
  // a page returns because the service has refused to remove it
  await rerender(view('abcd', 1))
  expect(await settled()).toEqual(['b', 0])
  await rerender(view('abcdef', 1))
  expect(await settled()).toEqual(['b', 0])
  await rerender(view('ab', 1))
  await rerender(view('a', 0))
  expect(await settled()).toEqual(['a', 0])
  expect(onPageChanged).not.toHaveBeenCalled()
})

test('turning the mouse wheel moves the feed by one page', async () => {
  const onPageChanged = vi.fn()
  const { container } = await render(
    <div style={{ height: HEIGHT }}>
      <FeedPager index={0} pageKey="a" onPageChanged={onPageChanged}>
        <section>a</section>
        <section>b</section>
        <section>c</section>
      </FeedPager>
    </div>,
  )
  const strip = container.querySelector('[data-testid=feed-pager]') as HTMLElement
  // Scripted wheel events don't scroll by themselves, so the pager has to do it. The three belong
  // to one turn and may move the feed by one page only.
  for (const deltaY of [30, 60, 20]) strip.dispatchEvent(new WheelEvent('wheel', { deltaY, cancelable: true }))
  await vi.waitFor(() => expect(strip.scrollTop).toBe(HEIGHT), 2000)
  expect(onPageChanged.mock.calls).toEqual([[1]])
})
