import { expect, test } from 'vitest'
import { type ListPage, pagedHolder } from './pagedHolder'

interface Row {
  readonly id: string
  readonly liked?: boolean
}

const rowsOf = (ids: string): Row[] => [...ids].map((id) => ({ id }))
const page = (ids: string, more: Partial<ListPage<Row>> = {}): ListPage<Row> => ({
  items: rowsOf(ids),
  hasMore: true,
  ...more,
})

/** A list whose answers are given by the test. Each row's id is a letter. */
function slowList() {
  const asked: { page: number; answer(page: ListPage<Row>): void; fail(): void; [key: string]: unknown }[] = []
  let filter = 'all'
  const list = pagedHolder({
    load: (page, query: string, cursor) =>
      new Promise<ListPage<Row>>((answer, reject) => {
        asked.push({ page, query, cursor, answer, fail: () => reject(new Error('gone')) })
      }),
    keyOf: ({ id }) => id,
    query: () => filter,
  })
  return {
    list,
    asked,
    choose(next: string) {
      filter = next
    },
    shown: () =>
      list.state
        .get()
        .items.map(({ id, liked }) => (liked ? id.toUpperCase() : id))
        .join(''),
    /** Answers the newest request and waits until the list has taken it. */
    async answer(ids: string, more?: Partial<ListPage<Row>>) {
      asked.at(-1)?.answer(page(ids, more))
      await settled()
    },
    async fail() {
      asked.at(-1)?.fail()
      await settled()
    },
  }
}

const settled = () => new Promise((resolve) => setTimeout(resolve))

const remove = (id: string) => (rows: readonly Row[]) => rows.filter((row) => row.id !== id)
const like = (id: string) => (rows: readonly Row[]) =>
  rows.map((row) => (row.id === id ? { ...row, liked: true } : row))

test('a list sends one request at a time, and shows each row once in its first position', async () => {
  const { list, asked, shown, answer } = slowList()
  void list.ensure()
  void list.ensure()
  void list.loadMore()
  expect([asked.length, list.state.get().loading]).toEqual([1, true])
  await answer('abc', { total: 5 })
  void list.loadMore()
  void list.loadMore()
  expect(asked).toHaveLength(2)
  await answer('cd', { total: 5, hasMore: false })
  await Promise.all([list.loadMore(), list.ensure()])
  expect([shown(), asked.length, list.state.get()]).toMatchObject(['abcd', 2, { total: 5, hasMore: false }])
})

test('after a failed page, only a retry by the user loads again', async () => {
  const { list, asked, shown, answer, fail } = slowList()
  void list.refresh()
  await answer('ab')
  void list.loadMore()
  await fail()
  for (let scrolls = 0; scrolls < 55; scrolls++) await list.loadMore()
  expect(asked).toHaveLength(2)
  expect(list.state.get()).toMatchObject({ loadingMore: false, hasMore: true, moreError: new Error('gone') })
  void list.retryMore()
  expect(list.state.get()).toMatchObject({ loadingMore: true, moreError: undefined })
  await answer('c')
  expect([shown(), asked.map(({ page }) => page)]).toEqual(['abc', [0, 1, 1]])
})

test('a list ends after three pages without new rows', async () => {
  const { list, asked, shown, answer } = slowList()
  void list.refresh()
  await answer('ab')
  void list.loadMore()
  await answer('ab')
  await answer('abc', { cursor: 'from c' })
  expect([shown(), list.state.get().hasMore]).toEqual(['abc', true])
  void list.loadMore()
  for (let pages = 0; pages < 3; pages++) await answer('abc')
  await list.loadMore()
  expect(asked.map(({ page }) => page)).toEqual([0, 1, 2, 3, 4, 5])
  expect(asked[3]?.cursor).toBe('from c')
  expect(list.state.get()).toMatchObject({ hasMore: false, loadingMore: false })
})

test('the newest refresh replaces older refreshes and a pending next page', async () => {
  const { list, asked, shown, answer, choose } = slowList()
  void list.refresh()
  await answer('ab')
  void list.loadMore()
  choose('new')
  void list.refresh()
  void list.refresh()
  await answer('xy')
  asked[1]?.answer(page('cd'))
  asked[2]?.answer(page('ef'))
  await settled()
  expect([shown(), list.state.get()]).toMatchObject(['xy', { loading: false, loadingMore: false }])
  expect(asked.map(({ query }) => query)).toEqual(['all', 'all', 'new', 'new'])
})

test('a failed refresh keeps the rows and shows the error, and the next page uses the old filter', async () => {
  const { list, asked, shown, answer, fail, choose } = slowList()
  void list.refresh()
  await answer('ab')
  choose('new')
  void list.refresh()
  await fail()
  expect([shown(), list.state.get()]).toMatchObject(['ab', { error: new Error('gone'), loading: false, hasMore: true }])
  void list.loadMore()
  expect(asked.at(-1)).toMatchObject({ page: 1, query: 'all' })
})

test('renewing the first page of a long list keeps the rows behind it and continues after them', async () => {
  const { list, asked, shown, answer } = slowList()
  void list.refresh()
  await answer('abc')
  void list.loadMore()
  await answer('def')
  void list.renew()
  await list.edit(remove('b'))
  await answer('eab')
  expect([shown(), list.state.get()]).toMatchObject(['eacdf', { loading: false, hasMore: true }])
  void list.loadMore()
  // without "b" the following rows have moved up: the last page may have a new one
  expect(asked.at(-1)).toMatchObject({ page: 1 })
  await answer('g', { hasMore: false })
  void list.renew()
  await answer('xa', { hasMore: false })
  expect(shown()).toBe('xa')
})

test('a quiet renewal shows no loading state and no error, and is dropped if another load starts', async () => {
  const { list, asked, shown, answer, fail } = slowList()
  void list.refresh()
  void list.renew({ quietly: true })
  expect(asked).toHaveLength(1)
  await answer('ab')
  void list.renew({ quietly: true })
  expect(list.state.get().loading).toBe(false)
  await fail()
  expect([shown(), list.state.get().error]).toEqual(['ab', undefined])
  void list.renew({ quietly: true })
  void list.loadMore()
  asked.at(-2)?.answer(page('xab'))
  await answer('cd')
  expect(shown()).toBe('abcd')
  void list.renew({ quietly: true })
  await answer('xab')
  expect(shown()).toBe('xabcd')
})

test("the user's changes to rows survive answers that were requested before them", async () => {
  const { list, shown, answer } = slowList()
  void list.refresh()
  await answer('abc', { total: 9 })
  void list.refresh()
  await list.edit(like('b'))
  await list.edit(remove('a'), async () => {})
  expect(list.state.get().total).toBe(8)
  await answer('abcd', { total: 9 })
  expect([shown(), list.state.get().total]).toEqual(['Bcd', 8])
  void list.loadMore()
  await list.edit(remove('c'))
  // the previous page is loaded first: without "a" a row may have moved up into it
  await answer('bcd', { total: 8 })
  await answer('cde', { total: 8 })
  expect(shown()).toBe('bde')
})

test('a failed change is undone without undoing later changes', async () => {
  const { list, shown, answer } = slowList()
  void list.refresh()
  await answer('abc')
  let refuse = () => {}
  const refused = list.edit(remove('b'), () => new Promise((_, reject) => (refuse = () => reject(new Error('no')))))
  await list.edit(like('c'), async () => {})
  expect(shown()).toBe('aC')
  refuse()
  await expect(refused).rejects.toThrow('no')
  expect(shown()).toBe('abC')
})

test('after a reset, pending answers and changes do not bring rows back', async () => {
  const { list, asked, shown, answer } = slowList()
  void list.refresh()
  await answer('ab')
  void list.loadMore()
  let finish = () => {}
  const add = list.edit(
    (rows) => [{ id: 'n' }, ...rows],
    () => new Promise<void>((done) => (finish = done)),
  )
  expect(shown()).toBe('nab')
  list.reset()
  finish()
  await add
  await answer('cd')
  expect([shown(), list.state.get().loading]).toEqual(['', true])
  void list.ensure()
  expect(asked).toHaveLength(3)
})

test('renewing a list removes deleted rows, and loads the next page so that no row is missed', async () => {
  const { list, asked, shown, answer } = slowList()
  void list.refresh()
  await answer('abc')
  void list.loadMore()
  await answer('def')
  void list.renew()
  await answer('acd')
  expect(asked.at(-1)).toMatchObject({ page: 1 })
  await answer('efg')
  expect(shown()).toBe('acdefg')
  void list.loadMore()
  await answer('hij')
  expect([shown(), asked.at(-1)?.page]).toEqual(['acdefghij', 2])
  // the first page says nothing about the rows after it
  void list.renew({ whole: true })
  await answer('acd')
  await answer('egh')
  await answer('ijk')
  expect(shown()).toBe('acdeghijk')
})

test('pages with only hidden rows do not end a list, but repeated pages do', async () => {
  const { list, shown, answer } = slowList()
  void list.refresh()
  for (const index of [1, 2, 3, 4, 5]) await answer('', { leftOut: [`hidden ${index}`] })
  await answer('a')
  expect([shown(), list.state.get().hasMore]).toEqual(['a', true])
  void list.loadMore()
  for (let times = 0; times < 4; times++) await answer('', { leftOut: ['hidden'] })
  expect(list.state.get()).toMatchObject({ loadingMore: false, hasMore: false })
})

test('a list with saved rows loads the first page behind them, also after a failure', async () => {
  const { list, asked, shown, answer, fail } = slowList()
  void list.goOnFrom(rowsOf('c'))
  expect([shown(), list.state.get().loading, list.state.get().loadingMore]).toEqual(['c', false, true])
  await fail()
  void list.retryMore()
  await answer('abc')
  expect([shown(), asked.map(({ page }) => page)]).toEqual(['cab', [0, 0]])
  void list.loadMore()
  await answer('de')
  expect([shown(), asked.at(-1)?.page]).toEqual(['cabde', 1])
})
