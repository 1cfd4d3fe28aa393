/*
 * Renders a scroll area in a real browser, since its height and scroll range come from layout.
 */
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { ScrollArea } from './ScrollArea'

test.each(['block', 'flex'])('a scroll area fills and scrolls a page with "display: %s"', async (display) => {
  const container = document.createElement('div')
  container.style.cssText = `display: ${display}; flex-direction: column; height: 300px`
  document.body.append(container)
  await render(
    <ScrollArea testId="room">
      <p style={{ height: 900 }} />
    </ScrollArea>,
    { container },
  )
  const room = container.querySelector('[data-testid=room]') as HTMLElement
  expect(room.clientHeight).toBe(300)
  // The position only sticks if the 900 pixel child overflows the area; otherwise it would stay at
  // 0.
  room.scrollTop = 200
  expect(room.scrollTop).toBe(200)
})
