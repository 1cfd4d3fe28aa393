import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { SwipeRow } from './SwipeRow'

test('a swipe beyond its threshold acts once and never taps the row', async () => {
  const [pin, remove, open] = [vi.fn(), vi.fn(), vi.fn()]
  await render(
    <div style={{ width: 300 }}>
      <SwipeRow
        toRight={{ threshold: 0.25, behind: <span>置顶</span>, onSwipe: pin }}
        toLeft={{ threshold: 0.35, behind: <span>删除</span>, onSwipe: remove }}
      >
        <button type="button" style={{ width: '100%', height: 60 }} onClick={open}>
          沈砚
        </button>
      </SwipeRow>
    </div>,
  )
  const row = page.getByRole('button').element() as HTMLElement
  const send = (type: string, x: number, y = 30) =>
    row.dispatchEvent(
      new PointerEvent(type, { bubbles: true, pointerId: 1, isPrimary: true, button: 0, clientX: x, clientY: y }),
    )
  HTMLElement.prototype.setPointerCapture = () => {}
  const pull = (...way: number[]) => {
    send('pointerdown', 100)
    for (const x of way) send('pointermove', 100 + x)
    send('pointerup', 100 + (way.at(-1) ?? 0))
    row.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  }
  pull(20, 70)
  expect([pin, remove, open].map((fn) => fn.mock.calls.length)).toEqual([0, 0, 0])
  pull(20, 80)
  pull(-20, -110)
  expect([pin, remove, open].map((fn) => fn.mock.calls.length)).toEqual([1, 1, 0])
  await expect.element(page.getByText('删除')).toBeInTheDocument()
  // vertical movement scrolls
  send('pointerdown', 100)
  send('pointermove', 105, 60)
  send('pointermove', 250, 60)
  send('pointerup', 250, 60)
  row.click()
  expect([pin, remove, open].map((fn) => fn.mock.calls.length)).toEqual([1, 1, 1])
})

test('a row that the list moves during a swipe still follows the finger and slides back', async () => {
  const remove = vi.fn()
  const { container } = await render(
    <SwipeRow toLeft={{ threshold: 0.35, behind: <span>删除</span>, onSwipe: remove }}>
      <button type="button">沈砚</button>
    </SwipeRow>,
  )
  HTMLElement.prototype.setPointerCapture = () => {}
  const send = (target: EventTarget, type: string, clientX: number) =>
    target.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, isPrimary: true, button: 0, clientX }))
  const row = page.getByRole('button').element()
  const front = row.parentElement as HTMLElement
  send(row, 'pointerdown', 100)
  send(row, 'pointermove', 60)
  expect(front.style.transform).toBe('translateX(-40px)')
  // then the browser sends the following events to the element under the finger
  send(container, 'pointermove', 70)
  expect(front.style.transform).toBe('translateX(-30px)')
  send(container, 'pointerup', 70)
  expect(front.style.transform).toBe('')
  expect(remove).not.toHaveBeenCalled()
})
