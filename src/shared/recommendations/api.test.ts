/*
 * Follows the early request for the home page's first cards through the test service by counting
 * what reaches it. One test covers reuse and recovery after a failure, the other the session that
 * must be valid before anything is sent.
 */
import { expect, test, vi } from 'vitest'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { fetchFirstAgentsAhead, requestAgents } from './api'

const app = runTestService()
const asked = () => app.service.seen.filter(({ path }) => path === '/model/random-list')

test('the first agents are loaded ahead once, and loaded again if that failed', async () => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  // A successful early answer creates an `Image` for the first card; this empty class takes its
  // place.
  vi.stubGlobal('Image', class {})
  const path = '/model/random-list'
  for (const trouble of [
    { loseAnswer: true },
    { refuse: { code: 500, status: 200 } },
    { refuse: { code: 500, status: 500 } },
  ]) {
    const before = asked().length
    app.service.faults.add({ path, times: 1, ...trouble })
    fetchFirstAgentsAhead()
    await vi.waitFor(() => expect(asked()).toHaveLength(before + 1))
    // The service has seen the request, but its failure must also reach the handler that forgets
    // it. Otherwise `requestAgents` would take the failed answer.
    await new Promise((done) => setTimeout(done, 50))
    expect(await requestAgents({ page: 1, batch: 0 })).toMatchObject({ success: true })
    expect(asked()).toHaveLength(before + 2)
  }

  const before = asked().length
  fetchFirstAgentsAhead()
  // The first answer is still good, so this call sends nothing, and `requestAgents` takes that
  // same answer: one request in all.
  fetchFirstAgentsAhead()
  expect(await requestAgents({ page: 1, batch: 0 })).toMatchObject({ success: true })
  expect(asked()).toHaveLength(before + 1)
})

test('the first agents are loaded after the session was renewed, and not if the session is refused', async () => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.stubGlobal('Image', class {})
  await app.signIn('13800000001', 60)
  fetchFirstAgentsAhead()
  expect(await requestAgents({ page: 1, batch: 0 })).toMatchObject({ success: true })
  expect(app.service.seen.map(({ path }) => path)).toEqual(['/login/refresh', '/model/random-list'])

  await app.signIn('13800000003', 60)
  fetchFirstAgentsAhead()
  await vi.waitFor(async () => expect(await session.readAccessToken()).toBeFalsy())
  await new Promise((done) => setTimeout(done, 50))
  // Still the one request of the first user; the refused session added none.
  expect(asked()).toHaveLength(1)
})
