import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type ListPage, pagedHolder } from '@/core/pagedHolder'
import { PagedList } from './PagedList'

const ROWS_PER_PAGE = 10

/** A list in a room of 600 pixels; `rowHeight` decides how many pages it takes to fill it. */
async function showList(answer: (page: number) => ListPage<string> | Error, rowHeight = 60) {
  let requests = 0
  const list = pagedHolder({
    async load(page) {
      requests++
      const result = answer(page)
      if (result instanceof Error) throw result
      return result
    },
    keyOf: (row) => row,
  })
  await render(
    <div data-testid="room" style={{ height: 600, overflowY: 'auto' }}>
      <PagedList list={list} empty="nothing">
        {(rows) =>
          rows.map((row) => (
            <p key={row} style={{ height: rowHeight }}>
              {row}
            </p>
          ))
        }
      </PagedList>
    </div>,
  )
  const room = page.getByTestId('room').element()
  return {
    list,
    requests: () => requests,
    async scroll(times: number) {
      for (let time = 0; time < times; time++) {
        room.scrollTop = time % 2 ? 0 : room.scrollHeight
        await new Promise((resolve) => setTimeout(resolve, 30))
      }
    },
  }
}

const pageOf = (page: number): ListPage<string> => ({
  items: Array.from({ length: ROWS_PER_PAGE }, (_, row) => `row ${page * ROWS_PER_PAGE + row}`),
  hasMore: page < 4,
})

test('the next page loads when the user scrolls near the end, until the list has ended', async () => {
  const tall = await showList(pageOf)
  await expect.element(page.getByText('row 0')).toBeInTheDocument()
  await tall.scroll(1)
  await expect.poll(tall.requests).toBeGreaterThan(1)
  await tall.scroll(20)
  await expect.element(page.getByText('— 没有更多了 —')).toBeInTheDocument()
  expect([tall.requests(), tall.list.state.get().items.length]).toEqual([5, 50])
})

test('a list that does not fill the screen loads further pages without scrolling', async () => {
  const short = await showList(pageOf, 5)
  await expect.element(page.getByText('— 没有更多了 —')).toBeInTheDocument()
  expect(short.requests()).toBe(5)
})

test('a refused page is requested once, and again when the user taps retry', async () => {
  let refuses = true
  const list = await showList((number) => (number > 0 && refuses ? new Error('no') : pageOf(number)))
  await expect.element(page.getByText('row 0')).toBeInTheDocument()
  await list.scroll(30)
  expect(list.requests()).toBe(2)
  refuses = false
  await page.getByText('加载失败，点击重试').click()
  await expect.element(page.getByText('row 10')).toBeInTheDocument()
})

test('a list stops after three pages that only repeat known rows', async () => {
  const list = await showList(() => ({ ...pageOf(0), hasMore: true }))
  await expect.element(page.getByText('row 0')).toBeInTheDocument()
  await list.scroll(30)
  expect(list.requests()).toBe(4)
})
