/*
 * Sends synthetic pointer and click events to a button in an overflowing row, then compares the
 * row's scroll position and the click count.
 */
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { pullRowsByMouse } from './pullRows'

test('dragging a row with the mouse scrolls it without clicking on its items', async () => {
  pullRowsByMouse()
  let clicks = 0
  const screen = await render(
    <div data-testid="row" style={{ display: 'flex', width: 100, overflowX: 'auto' }}>
      <button type="button" style={{ flex: 'none', width: 400, height: 40 }} onClick={() => clicks++}>
        a
      </button>
    </div>,
  )
  const row = screen.getByTestId('row').element()
  const button = screen.getByText('a', { exact: true }).element()
  const drag = (way: number, pointerType = 'mouse') => {
    const tell = (type: string, clientX: number) =>
      button.dispatchEvent(new PointerEvent(type, { clientX, pointerType, button: 0, bubbles: true }))
    tell('pointerdown', 90)
    tell('pointermove', 90 - way)
    tell('pointerup', 90 - way)
    // Dispatched pointer events don't produce a click by themselves, so it is sent separately.
    button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    return [row.scrollLeft, clicks]
  }
  // Moving 3 pixels still counts as a click and leaves the row in place.
  expect(drag(3)).toEqual([0, 1])
  expect(drag(60, 'touch')).toEqual([0, 2])
  expect(drag(60)).toEqual([60, 2])
  // Retries until a click gets through after the drag; swallowed attempts leave the count at 2.
  await expect.poll(() => drag(0)).toEqual([60, 3])
})
