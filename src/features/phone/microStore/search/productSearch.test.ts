/*
 * Runs the product search against a simulated service and checks both its state and the requests
 * that arrived. The counts matter as much as the contents, since they show which actions must not
 * send anything.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { createProductSearch, productHistory } from './productSearch'

const kit = runTestService()
const SEARCH = '/deziv/micro-store/search'
const SUGGEST = `${SEARCH}/suggest`
const asked = (path: string) => kit.service.seen.filter((request) => request.path === path).map(({ query }) => query)

/**
 * Stands in for the page: it keeps the listener that the search registers, so a test can close the
 * page itself. The returned close looks the listener up when called.
 */
function open(keyword = '') {
  let close = () => {}
  const search = createProductSearch({ onClose: (listener: () => void) => (close = listener) } as never, keyword)
  return { search, read: () => search.state.get(), close: () => close() }
}
const rest = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

test('searches for a given keyword at once, and applies a filter with the next search', async () => {
  const { search, read } = open(' 信 ')
  await vi.waitFor(() => expect(search.results.state.get().items.length).toBeGreaterThan(0))
  expect(read().text).toBe('信')
  await vi.waitFor(() => expect(productHistory.state.get()).toEqual(['信']))
  search.setFilter('agentShopsOnly', true)
  // DEFAULT is already the order, so this sends nothing; the change to SALES does, and takes the
  // waiting filter along.
  search.sortBy('DEFAULT')
  search.sortBy('SALES')
  // A blank term searches without a keyword and adds nothing to the history.
  await search.search('  ')
  const page = { page: '1', pageSize: '20' }
  expect(asked(SEARCH)).toEqual([
    { ...page, keyword: '信', sort: 'DEFAULT' },
    { ...page, keyword: '信', sort: 'SALES', sellerType: 'AGENT' },
    { ...page, sort: 'SALES', sellerType: 'AGENT' },
  ])
  expect(productHistory.state.get()).toEqual(['信'])
})

test('suggestions appear when the user stops typing, and never cover the results', async () => {
  const { search, read, close } = open()
  // Before the first search, sorting sends no request.
  search.sortBy('PRICE_ASC')
  search.write('热')
  search.write('热汤')
  await vi.waitFor(() => expect(read().suggestions).toEqual(['巷口热汤面', '热汤']))
  // Two quick changes lead to one request, for the last text.
  expect([asked(SUGGEST), asked(SEARCH)]).toEqual([[{ keyword: '热汤' }], []])
  search.write('')
  expect(read().suggestions).toEqual([])

  // The answer comes 80 ms late, after the search has begun. The rest of 120 ms outlasts it, so a
  // late answer that wasn't dropped would show.
  kit.service.faults.add({ path: SUGGEST, times: 1, delay: 80 })
  search.write('信')
  await vi.waitFor(() => expect(asked(SUGGEST)).toHaveLength(2))
  await search.search()
  await rest(120)
  expect(read().suggestions).toEqual([])
  search.write('茶')
  // Closing must cancel the suggestion request still waiting for "茶", so the count stays at 2.
  close()
  await rest(300)
  expect(asked(SUGGEST)).toHaveLength(2)
})
