import { useRef } from 'react'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { type StateHolder, stateHolder, useHolder } from '@/core/holders'
import { type PagedHolder, pagedHolder } from '@/core/pagedHolder'
import { PagedList } from './PagedList'
import { RowList } from './RowList'

const HEIGHT = 72
/** One in a few is higher than the others. */
const heightOf = (row: number) => (row % 7 === 3 ? 110 : HEIGHT)
const keyOf = String

function List({ rows }: { rows: StateHolder<readonly number[]> }) {
  const room = useRef<HTMLDivElement>(null)
  return (
    <div ref={room} data-room style={{ height: '100%', overflowY: 'auto' }}>
      <RowList rows={useHolder(rows)} keyOf={keyOf} rowHeight={HEIGHT} scrollRef={room}>
        {(row) => <p style={{ margin: 0, height: heightOf(row) }}>{row}</p>}
      </RowList>
      <footer style={{ height: 24 }} />
    </div>
  )
}

async function openList(count: number) {
  const rows = stateHolder<readonly number[]>(Array.from({ length: count }, (_, row) => row))
  const container = document.createElement('div')
  container.style.height = '600px'
  document.body.append(container)
  await render(<List rows={rows} />, { container })
  const settle = async () => {
    for (let frame = 0; frame < 12; frame++) await new Promise(requestAnimationFrame)
  }
  await settle()
  const room = container.querySelector('[data-room]') as HTMLElement
  const drawn = () => [...room.querySelectorAll('p')]
  /** Whether the visible area is covered with rows, apart from the last pixels, where the list may end. */
  const isFull = () => {
    const { top, bottom } = room.getBoundingClientRect()
    const places = drawn().map((row) => row.getBoundingClientRect())
    return (places[0]?.top ?? bottom) <= top && (places.at(-1)?.bottom ?? top) >= bottom - 24
  }
  return { rows, container, room, drawn, isFull, settle }
}

test('only the visible rows of a thousand are drawn, at any scroll position', async () => {
  const { rows, container, room, drawn, isFull, settle } = await openList(1000)
  for (const top of [0, 50, 400, 1000, 40_000, 1e6, 39_000, 0]) {
    room.scrollTop = top
    await settle()
    expect(isFull()).toBe(true)
    expect(drawn().length).toBeLessThan(25)
  }
  container.style.height = '1100px'
  await settle()
  expect(isFull()).toBe(true)

  room.scrollTop = 30_000
  await settle()
  rows.set((all) => all.slice(0, 40))
  await settle()
  expect(isFull()).toBe(true)
  expect(drawn().at(-1)?.textContent).toBe('39')
})

test('rows that are higher than estimated do not move the visible rows when they appear above', async () => {
  const { room, drawn, settle } = await openList(1000)
  room.scrollTop = 40_000
  await settle()
  for (let step = 0; step < 30; step++) {
    const seen = drawn().find((row) => row.getBoundingClientRect().top > 100) as HTMLElement
    const { top } = seen.getBoundingClientRect()
    room.scrollTop -= 60
    await settle()
    expect(seen.getBoundingClientRect().top).toBeCloseTo(top + 60, 0)
  }
})

test('the visible rows stay in place when rows above them are added, removed or moved', async () => {
  const { rows, room, drawn, settle } = await openList(1000)
  room.scrollTop = 3000
  await settle()
  const seen = drawn().find((row) => row.getBoundingClientRect().top > 100) as HTMLElement
  const { top } = seen.getBoundingClientRect()
  const number = Number(seen.textContent)
  const moveUp = (row: number) => rows.set((all) => [row, ...all.filter((other) => other !== row)])
  for (const change of [
    () => moveUp(500),
    () => moveUp(number - 1),
    () => rows.set((all) => all.slice(5)),
    () => rows.set((all) => [-1, -2, ...all]),
  ]) {
    change()
    await settle()
    expect(seen.getBoundingClientRect().top).toBeCloseTo(top, 0)
  }
  room.scrollTop = 0
  await settle()
  moveUp(700)
  await settle()
  expect(room.scrollTop).toBe(0)
})

test('the list gets the focus when its focused row is no longer drawn, so that keys still scroll it', async () => {
  const { room, drawn, settle } = await openList(1000)
  const row = drawn()[2] as HTMLElement
  row.tabIndex = 0
  row.focus()
  room.scrollTop = 40_000
  await settle()
  expect(row.isConnected).toBe(false)
  expect(document.activeElement).toBe(room)
})

function PagedRows({ list }: { list: PagedHolder<number> }) {
  const room = useRef<HTMLDivElement>(null)
  return (
    <div ref={room} data-room style={{ height: 600, overflowY: 'auto' }}>
      <PagedList list={list} empty="">
        {(rows) => (
          <RowList rows={rows} keyOf={keyOf} rowHeight={HEIGHT} scrollRef={room}>
            {(row) => <p style={{ margin: 0, height: HEIGHT }}>{row}</p>}
          </RowList>
        )}
      </PagedList>
    </div>
  )
}

test('at the end of a list, the scroll position stays the same when the next page arrives', async () => {
  const list = pagedHolder({
    async load(page) {
      await new Promise((resolve) => setTimeout(resolve, 50))
      return { items: Array.from({ length: 20 }, (_, row) => page * 20 + row), hasMore: true }
    },
    keyOf,
  })
  const { container } = await render(<PagedRows list={list} />)
  const room = container.querySelector('[data-room]') as HTMLElement
  await expect.poll(() => room.scrollHeight).toBeGreaterThan(20 * HEIGHT)
  room.scrollTop = 1e6
  const end = room.scrollTop
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(room.scrollTop).toBe(end)
  expect(list.state.get().items.length).toBeLessThan(80)
})
