import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { memoryStore } from '@/platform/secureStore'
import { apiGet, isFailureTold } from '../api'
import type { ApiAnswer } from '../api/exchange'
import { RequestFailure } from '../api/failures'
import { followOtherTabs } from '../otherTabs'
import { runTestService } from '../testKit'
import { createSession, session, sessionClient } from './session'

const app = runTestService()

afterEach(() => {
  session.onSignedOut = undefined
  vi.useRealTimers()
})

const refreshes = () => app.service.seen.filter(({ path }) => path === '/login/refresh').length
const statusOf = (call: Promise<{ code: number | undefined }>) =>
  call.then(
    ({ code }) => code,
    (failure) => failure.answer?.status ?? failure.kind,
  )
const ask = () => statusOf(apiGet('/login/phoneStatus'))

test('ten requests with an old token cause one refresh and all succeed', async () => {
  await app.signIn('13800000001', -1)
  const answers = await Promise.all(Array.from({ length: 10 }, ask))
  expect(answers).toEqual(Array(10).fill(200))
  expect([refreshes(), app.service.seen.length]).toEqual([1, 21])
})

test('the session is renewed in a browser that blocks storage and therefore refuses locks', async () => {
  const refuse = () => Promise.reject(new DOMException('denied', 'SecurityError'))
  vi.stubGlobal('navigator', { locks: { request: refuse, query: refuse } })
  await app.signIn('13800000001', -1)
  expect([await ask(), refreshes()]).toEqual([200, 1])
})

test('a request that is refused with 401 again after the refresh fails', async () => {
  app.service.faults.add({ path: '/login/phoneStatus', refuse: { code: 401, status: 401 } })
  expect([await ask(), refreshes(), app.service.seen.length]).toEqual([401, 1, 3])
  const options = { extra: { skipAuth: true } }
  expect(await statusOf(apiGet('/login/phoneStatus', { options }))).toBe(401)
  expect(refreshes()).toBe(1)
})

test('a network error does not sign the user out, and a refused session does so once', async () => {
  const { faults } = app.service
  const openLogin = vi.fn()
  session.onSignedOut = openLogin
  await app.signIn('13800000001', -1)
  faults.add({ path: '/login/refresh', times: 1, loseAnswer: true })
  expect(await ask()).toBe(401)
  // whatever is refused right afterwards doesn't ask anew, each for itself
  expect([await ask(), await ask(), refreshes()]).toEqual([401, 401, 1])
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2000 })
  faults.add({ path: '/login/refresh', times: 1, refuse: { code: 500 } })
  expect([await ask(), refreshes()]).toEqual([401, 2])
  vi.setSystemTime(Date.now() + 2000)

  faults.add({ path: '/login/refresh', refuse: { code: 403, status: 403, message: '账号已被封禁' } })
  expect(await Promise.all([ask(), ask()])).toEqual([401, 401])
  expect(openLogin).toHaveBeenCalledTimes(1)
  expect([await session.readAccessToken(), await session.readUserId()]).toEqual([undefined, undefined])
  expect([session.takeBanReason(), session.takeBanReason()]).toEqual(['账号已被封禁', undefined])
})

test('requests of an ended session show no error of their own, because the sign-in page explains it', async () => {
  await app.signIn('13800000001', -1)
  const failureOf = () => apiGet('/login/phoneStatus').catch((error) => error)
  app.service.faults.add({ path: '/login/refresh', times: 1, refuse: { code: 500 } })
  expect(isFailureTold(await failureOf())).toBe(false)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2000 })
  app.service.faults.add({ path: '/login/refresh', refuse: { code: 401, status: 401 } })
  const failures = await Promise.all([failureOf(), failureOf()])
  expect(failures.map(isFailureTold)).toEqual([true, true])
})

test('a late refresh for the previous user does not change the session of the next one', async () => {
  const { service } = app
  const openLogin = vi.fn()
  session.onSignedOut = openLogin
  await app.signIn('13800000001', -1)
  service.faults.add({ path: '/login/refresh', delay: 250 })
  const late = ask()
  await vi.waitFor(() => expect(refreshes()).toBe(1))
  await session.signOut()
  await app.signIn('20002')
  const own = await session.readAccessToken()
  expect(await late).toBe(401)
  expect([await session.readAccessToken(), await session.readUserId()]).toEqual([own, '20002'])
  expect(service.seen.filter(({ userId }) => userId === '20002')).toEqual([])
  expect(openLogin).not.toHaveBeenCalled()
})

test('ensureSession renews a token that is about to expire, and returns whether the user is signed in', async () => {
  expect([await session.ensureSession(), refreshes()]).toEqual([true, 0])
  await app.signIn('13800000001', 200)
  expect(await Promise.all([session.ensureSession(), session.ensureSession()])).toEqual([true, true])
  expect(refreshes()).toBe(1)

  // An end that no clock can show is an end in the past.
  const [head, , signature] = app.service.signIn('13800000001').token.split('.')
  const { refresh_token } = app.service.signIn('13800000001')
  await session.saveTokens([head, btoa('{"jti":"a","exp":1e300}'), signature].join('.'), refresh_token)
  expect([await session.ensureSession(), refreshes()]).toEqual([true, 2])

  // From before there were refresh tokens: used as it is, and upgraded behind the scenes.
  const { token } = app.service.signIn('13800000001')
  await session.saveTokens(token)
  expect(await session.ensureSession()).toBe(true)
  await vi.waitFor(async () => expect(await session.readRefreshToken()).toBeTruthy())

  await session.clearSession()
  expect(await session.ensureSession()).toBe(false)
})

test('the app starts if the refresh takes too long, and opens the sign-in page if it is refused later', async () => {
  const { token, refresh_token, user_id } = app.service.signIn('13800000001', -1)
  let refuse = () => {}
  const apiPost = () =>
    new Promise<never>((_, reject) => {
      refuse = () => reject(new RequestFailure('badAnswer', { status: 401, headers: new Headers() } as ApiAnswer))
    })
  const waiting = createSession(memoryStore(), { ...sessionClient, apiPost })
  await waiting.saveTokens(token, refresh_token)
  await waiting.saveUserId(user_id)
  const [tellSlow, openLogin] = [vi.fn(), vi.fn()]
  waiting.onSignedOut = openLogin
  vi.useFakeTimers()
  const start = waiting.ensureSessionAtStart(tellSlow)
  await vi.advanceTimersByTimeAsync(8000)
  expect([await start, tellSlow.mock.calls.length, openLogin.mock.calls.length]).toEqual([true, 1, 0])
  refuse()
  await vi.advanceTimersByTimeAsync(0)
  expect([openLogin.mock.calls.length, await waiting.readAccessToken()]).toEqual([1, undefined])
})

test('onUserChange reports a sign-out and the next user, but not a renewed token', async () => {
  const users: (string | undefined)[] = []
  const stop = session.onUserChange((userId) => users.push(userId))
  await session.refreshSessionOnce()
  await session.signOut()
  await app.signIn('20002')
  stop()
  await session.clearSession()
  expect(users).toEqual([undefined, '20002'])
})

describe('two tabs', () => {
  let tabs: ReturnType<typeof createSession>[]
  beforeEach(async () => {
    const shared = memoryStore()
    tabs = [createSession(shared), createSession(shared)]
    const { token, refresh_token, user_id } = app.service.signIn('13800000001', -1)
    await tabs[0]?.saveTokens(token, refresh_token)
    await tabs[0]?.saveUserId(user_id)
    await tabs[1]?.readAccessToken()
  })

  test('a tab uses the tokens that another tab has renewed', async () => {
    expect(await tabs[0]?.ensureSession()).toBe(true)
    app.service.faults.add({ path: '/login/refresh', refuse: { code: 401, status: 401 } })
    expect(await tabs[1]?.refreshSessionOnce()).toBe('refreshed')
    expect(await tabs[1]?.readAccessToken()).toBe(await tabs[0]?.readAccessToken())
    expect(refreshes()).toBe(1)
  })

  test('a new user in one tab restarts the other tab, which does not renew the old session', async () => {
    const restarts = [vi.fn(), vi.fn()]
    const stops = tabs.map((tab, at) => followOtherTabs(tab, restarts[at]))
    await tabs[0]?.saveTokens('new', 'new')
    await tabs[0]?.saveUserId('20002')
    expect(await tabs[1]?.refreshSessionOnce()).toBe('networkUnavailable')
    await vi.waitFor(() => expect(restarts[1]).toHaveBeenCalledTimes(1))
    expect(restarts[0]).not.toHaveBeenCalled()
    for (const stop of stops) stop()
  })
})
