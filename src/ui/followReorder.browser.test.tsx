import { useLayoutEffect, useRef, useState } from 'react'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { followReorder } from './followReorder'

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms))

function Chips({ onTap, width }: { onTap?: () => void; width?: number }) {
  const [names, setNames] = useState(['a', 'b', 'c'])
  const list = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    if (!list.current) return
    return followReorder(list.current, {
      axis: 'x',
      onMove: (from, to) =>
        setNames((now) => {
          const rest = now.toSpliced(from, 1)
          return rest.toSpliced(to, 0, now[from] ?? '')
        }),
    })
  }, [])
  return (
    <div
      ref={list}
      data-testid="list"
      style={{ display: 'flex', gap: 10, position: 'relative', width, overflowX: width ? 'auto' : undefined }}
    >
      {names.map((name) => (
        <button key={name} type="button" style={{ flex: 'none', width: 60, height: 40 }} onClick={onTap}>
          {name}
        </button>
      ))}
    </div>
  )
}

test('a long press drags an item to a new place, and a short press only taps it', async () => {
  let taps = 0
  const screen = await render(<Chips onTap={() => taps++} />)
  const list = screen.getByTestId('list').element()
  const order = () => list.textContent
  const chip = screen.getByText('a', { exact: true }).element()
  const { left, top } = chip.getBoundingClientRect()
  const tell = (type: string, way: number, target: EventTarget = chip) => {
    const place = { clientX: left + 30 + way, clientY: top + 20, bubbles: true, isPrimary: true, button: 0 }
    target.dispatchEvent(new PointerEvent(type, place))
  }

  tell('pointerdown', 0)
  tell('pointermove', 30)
  await pause(450)
  tell('pointerup', 30)
  chip.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect([order(), taps]).toEqual(['abc', 1])

  tell('pointerdown', 0)
  await pause(450)
  tell('pointermove', 95)
  tell('pointerup', 95)
  chip.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect([order(), taps, chip.getAttribute('style')]).toEqual(['bac', 1, 'flex: 0 0 auto; width: 60px; height: 40px;'])

  await pause(80)
  chip.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect(taps).toBe(2)
})

test('dragging an item to the edge scrolls the list, but not beyond its end', async () => {
  const screen = await render(<Chips width={120} />)
  const list = screen.getByTestId('list').element()
  const chip = screen.getByText('a', { exact: true }).element()
  const { left, top } = chip.getBoundingClientRect()
  const tell = (type: string, way: number) => {
    const place = { clientX: left + 30 + way, clientY: top + 20, bubbles: true, isPrimary: true, button: 0 }
    chip.dispatchEvent(new PointerEvent(type, place))
  }
  tell('pointerdown', 0)
  await pause(450)
  tell('pointermove', 80)
  await pause(600)
  expect(list.scrollLeft).toBe(80)
  tell('pointerup', 80)
  expect(list.textContent).toBe('bca')
})
