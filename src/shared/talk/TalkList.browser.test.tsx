import { createRef, type Ref } from 'react'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type StateHolder, stateHolder, useHolder } from '@/core/holders'
import { TalkList, type TalkListHandle } from './TalkList'

const write = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    id: `m${index}`,
    text: `${index} `.padEnd((index * 37) % 160, '海风'),
  }))

type Rows = ReturnType<typeof write>

interface ListProps {
  rows: StateHolder<Rows>
  onRefresh: () => Promise<void>
  ref: Ref<TalkListHandle>
}

const List = ({ rows, onRefresh, ref }: ListProps) => (
  <TalkList
    ref={ref}
    rows={useHolder(rows)}
    label="聊天"
    testId="list"
    top={<div style={{ height: 130 }} />}
    stayOn="tap"
    onRefresh={onRefresh}
  >
    {({ id, text }) => (
      <p key={id} data-testid={id}>
        {text}
      </p>
    )}
  </TalkList>
)

async function openList(count: number) {
  const rows = stateHolder(write(count))
  const handle = createRef<TalkListHandle>()
  const room = document.createElement('div')
  room.style.cssText = 'display:flex;width:390px;height:600px'
  document.body.append(room)
  const onRefresh = vi.fn(async () => {})
  await render(<List rows={rows} onRefresh={onRefresh} ref={handle} />, { container: room })
  const settle = async () => {
    for (let frame = 0; frame < 12; frame++) await new Promise(requestAnimationFrame)
  }
  await settle()
  const list = room.querySelector('[data-testid=list]') as HTMLElement
  const placeOf = (id: string) =>
    list.querySelector(`[data-testid=${id}]`)?.getBoundingClientRect() ?? { top: Number.NaN, bottom: Number.NaN }
  return { rows, room, list, onRefresh, settle, placeOf, scrollToNewest: () => handle.current?.scrollToNewest() }
}

test('the first message of an empty chat is visible, even with the keyboard open', async () => {
  const { rows, room, settle, placeOf, scrollToNewest } = await openList(0)
  room.style.height = '200px'
  await settle()
  rows.set(write(1))
  // before the row is drawn
  scrollToNewest()
  await settle()
  expect(placeOf('m0').bottom).toBeLessThanOrEqual(room.getBoundingClientRect().bottom)
})

test('the visible messages stay in place when 5,000 are loaded again or another page covers them', async () => {
  const { rows, room, list, settle, placeOf } = await openList(5000)
  for (const way of [700, 90_000]) {
    list.scrollTop -= way
    await settle()
    const drawn = [...list.querySelectorAll('p')]
    expect(drawn.length).toBeLessThan(60)
    const { testid: id = '' } = drawn.find(({ dataset }) => placeOf(dataset.testid ?? '').top > 100)?.dataset ?? {}
    const { top } = placeOf(id)
    expect(top).toBeLessThan(300)
    rows.set(write(rows.get().length + 3))
    await settle()
    expect(placeOf(id).top).toBeCloseTo(top, 0)
    room.style.display = 'none'
    await settle()
    room.style.display = 'flex'
    await settle()
    expect(placeOf(id).top).toBeCloseTo(top, 0)
  }
})

test('the visible messages stay in place when others around them are deleted', async () => {
  const { rows, list, settle, placeOf } = await openList(500)
  list.scrollTop -= 20_000
  await settle()
  const drawn = [...list.querySelectorAll('p')]
  const read = drawn.find(({ dataset }) => placeOf(dataset.testid ?? '').top > 100) as HTMLElement
  const { top } = read.getBoundingClientRect()
  const gone = [drawn[0], drawn.at(-1)].map((row) => row?.dataset.testid)
  rows.set(rows.get().filter(({ id }) => !gone.includes(id)))
  await settle()
  // a new element for this row would have lost its open card
  expect(read.isConnected).toBe(true)
  expect(read.getBoundingClientRect().top).toBeCloseTo(top, 0)
})

test('the newest messages are drawn at the end, also after a message further up has got another id', async () => {
  const { rows, list, settle, placeOf, scrollToNewest } = await openList(60)
  list.scrollTop = -2000
  await settle()
  expect(placeOf('m59').top).toBeNaN()
  const lowest = [...list.querySelectorAll('p')].at(-1)?.dataset.testid
  rows.set(rows.get().map((row) => (row.id === lowest ? { ...row, id: 'sent' } : row)))
  await settle()
  scrollToNewest()
  await settle()
  expect(placeOf('m59').top).toBeGreaterThan(0)
})

test('rotating the phone and back keeps the same line of a long message in view', async () => {
  const { rows, room, list, settle } = await openList(60)
  rows.set(rows.get().map((row, index) => (index === 55 ? { ...row, text: '海风'.repeat(3000) } : row)))
  await settle()
  list.scrollTop = -2000
  await settle()
  for (const [width, height] of [
    [800, 300],
    [390, 600],
  ]) {
    room.style.width = `${width}px`
    room.style.height = `${height}px`
    await settle()
  }
  expect(Math.abs(list.scrollTop + 2000)).toBeLessThan(3)
})

test('a chat can be pulled to refresh once it is short enough to fit the screen', async () => {
  const { rows, list, onRefresh, settle } = await openList(30)
  const pull = () => {
    for (const [type, clientY] of [
      ['touchstart', 100],
      ['touchmove', 200],
      ['touchmove', 400],
      ['touchend', 400],
    ] as const) {
      const touches = type === 'touchend' ? [] : [new Touch({ identifier: 1, target: list, clientX: 100, clientY })]
      list.dispatchEvent(new TouchEvent(type, { touches, cancelable: true, bubbles: true }))
    }
  }
  pull()
  expect(onRefresh).not.toHaveBeenCalled()
  rows.set(rows.get().slice(-2))
  await settle()
  pull()
  expect(onRefresh).toHaveBeenCalledOnce()
})

test('the visible messages stay in place while hundreds of new ones arrive', async () => {
  const { rows, list, settle, placeOf } = await openList(100)
  list.scrollTop = -400
  await settle()
  const read = [...list.querySelectorAll('p')].find(({ dataset }) => placeOf(dataset.testid ?? '').top > 100)
  const top = read?.getBoundingClientRect().top ?? Number.NaN
  for (let count = 105; count < 300; count += 5) {
    rows.set(write(count))
    await new Promise(requestAnimationFrame)
  }
  await settle()
  expect(read?.isConnected).toBe(true)
  expect(read?.getBoundingClientRect().top).toBeCloseTo(top, 0)
  expect(list.querySelectorAll('p').length).toBeLessThan(130)
})

test('the keys "Home" and "End" scroll to the oldest and the newest message', async () => {
  const { room, list, settle, placeOf } = await openList(500)
  list.tabIndex = -1
  list.focus()
  for (const [key, id] of [
    ['{Home}', 'm0'],
    ['{End}', 'm499'],
  ] as const) {
    await userEvent.keyboard(key)
    await settle()
    const { top, bottom } = room.getBoundingClientRect()
    expect(placeOf(id).top).toBeGreaterThanOrEqual(top)
    expect(placeOf(id).bottom).toBeLessThanOrEqual(bottom)
  }
})

test('the list follows new messages if a deletion moved it to the end, but not after scrolling up', async () => {
  const { rows, list, settle, placeOf } = await openList(60)
  const change = async (next: (rows: Rows) => Rows) => {
    rows.set(next(rows.get()))
    await settle()
  }
  list.scrollTop = -100
  await settle()
  await change((rows) => rows.slice(0, -5))
  expect(list.scrollTop).toBe(0)
  await change((rows) => [...rows, { id: 'new', text: '来了' }])
  expect(list.scrollTop).toBe(0)
  list.scrollTop = -300
  await settle()
  const { top } = placeOf('m47')
  await change((rows) => [...rows, { id: 'newer', text: '又来了' }])
  expect(placeOf('m47').top).toBeCloseTo(top, 0)
})

test('a card stays in place while a block in it opens and closes, even if its top is not visible', async () => {
  const { list, settle, placeOf } = await openList(30)
  // so near the oldest row that the list can't be scrolled this far after the block is closed
  list.scrollTop = -list.scrollHeight
  await settle()
  list.scrollTop += 155
  await settle()
  const card = list.querySelector('[data-testid=m0]') as HTMLElement
  const { top } = placeOf('m0')
  expect(top).toBeLessThan(list.getBoundingClientRect().top)
  for (const height of ['200px', '']) {
    card.dispatchEvent(new CustomEvent('tap', { bubbles: true }))
    card.style.paddingBottom = height
    await settle()
    expect(placeOf('m0').top).toBeCloseTo(top, 0)
  }
})
