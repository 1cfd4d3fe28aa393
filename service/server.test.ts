/*
 * Checks how the service treats requests before and around the routes: signatures, tokens,
 * repeated and cancelled requests, planned faults and the push socket. Most tests send real HTTP
 * requests through `sendRequest`, then compare the answer with the log of wrong requests. Faults
 * are added before the request that should meet them and are used up by it. Each test starts with
 * an empty log, because each has its own service.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { sendRequest } from './http/sendRequest'
import { type RunningService, startService } from './server'

let service: RunningService
beforeEach(async () => {
  service = await startService()
})
afterEach(() => service.stop())

/**
 * Reads the code inside the answer, which can differ from the HTTP status. It consumes the body,
 * so it works once per answer.
 */
const codeOf = async (answer: Response) => ((await answer.json()) as { code: number }).code

test('a correctly signed request of a signed-in user is answered, and wrong requests are refused and logged', async () => {
  const { token, refresh_token } = service.signIn('13800000001')
  const ask = (options: Parameters<typeof sendRequest>[3], target = '/login/phoneStatus') =>
    sendRequest(service, 'GET', target, options)

  expect(await (await ask({ token })).json()).toMatchObject({ code: 200, data: { bound: true, phone: '138****0001' } })
  expect((await ask({})).status).toBe(401)
  // A refresh token can't stand in for an access token. Like the missing token above, this gives a
  // 401 that isn't logged as wrong, because sessions also expire in normal use.
  expect((await ask({ token: refresh_token })).status).toBe(401)
  expect(service.wrongRequests()).toEqual([])

  // Signed with a time one hour back, which is too far from the clock of the service.
  const late = await ask({ token, at: Date.now() - 3_600_000 })
  expect([late.status, late.headers.get('x-sign-error')]).toEqual([403, 'skew'])
  expect((await ask({ token, headers: { 'x-sign': 'ab' } })).status).toBe(403)
  expect((await ask({ token }, '/login/nothing')).status).toBe(404)
  const empty = await sendRequest(service, 'POST', '/login/refresh', { body: {} })
  expect([empty.status, await codeOf(empty)]).toEqual([400, 400])
  // The order is that of the requests, and the two refusals for a missing sign-in don't appear.
  expect(service.wrongRequests()).toEqual([
    'GET /login/phoneStatus: signature: skew',
    'GET /login/phoneStatus: signature: mismatch',
    'GET /login/nothing: no such request',
    'POST /login/refresh: body "refresh_token" is missing',
  ])
})

test('a repeated request is refused, and logged as wrong unless the first answer was lost', async () => {
  // The spy only records and still sends. `repeat` uses the recorded arguments to send the very
  // same signed request again, which `sendRequest` itself wouldn't do.
  const send = vi.spyOn(globalThis, 'fetch')
  const ask = () => sendRequest(service, 'POST', '/login/refresh', { body: { refresh_token: 'old' } })
  const repeat = async () => {
    const answer = await fetch(...(send.mock.lastCall as Parameters<typeof fetch>))
    return [answer.status, answer.headers.get('x-sign-error'), service.wrongRequests()]
  }
  service.faults.add({ path: '/login/refresh', times: 1, loseAnswer: true })
  // The service handles the request but closes the connection, so the client sees an error and has
  // a good reason to repeat it.
  await expect(ask()).rejects.toThrow()
  expect(await repeat()).toEqual([403, 'replay', []])
  await ask()
  expect(await repeat()).toEqual([403, 'replay', ['POST /login/refresh: signature: replay']])
  send.mockRestore()
})

test('a request that the client cancels is not logged as wrong', async () => {
  service.faults.add({ path: '/login/refresh', times: 1, delay: 100 })
  // Keeps the real function before the spy replaces it. Otherwise the replacement would call
  // itself without end.
  const { fetch } = globalThis
  const send = vi.spyOn(globalThis, 'fetch')
  // The client gives up after 30 ms, while the service holds the request for 100 ms.
  send.mockImplementation((target, request) => fetch(target, { ...request, signal: AbortSignal.timeout(30) }))
  const before = service.wrongRequests()
  const body = { refresh_token: 'old' }
  await expect(sendRequest(service, 'POST', '/login/refresh', { body })).rejects.toThrow()
  send.mockRestore()
  // Waits until the delayed request has surely ended on the service, as a wrong entry could appear
  // only then.
  await new Promise((done) => setTimeout(done, 200))
  expect(service.wrongRequests()).toEqual(before)
})

test('a refresh token can be used again if the answer to its first use was lost', async () => {
  const { refresh_token } = service.signIn('13800000001')
  const refresh = () => sendRequest(service, 'POST', '/login/refresh', { body: { refresh_token } })
  service.faults.add({ path: '/login/refresh', times: 1, loseAnswer: true })
  await expect(refresh()).rejects.toThrow()
  const { data } = (await (await refresh()).json()) as { data: { token: string } }
  // `data` is passed on as the options, so its `token` signs in the request.
  expect((await sendRequest(service, 'GET', '/login/phoneStatus', data)).status).toBe(200)
})

test('a fault delays and refuses as many requests as it says', async () => {
  service.faults.add({ path: '/login/*', times: 1, delay: 30, refuse: { code: 40201, message: '能量不足' } })
  const start = Date.now()
  expect(await codeOf(await sendRequest(service, 'GET', '/login/options'))).toBe(40201)
  // One millisecond less than the delay, because timers and the clock round differently.
  expect(Date.now() - start).toBeGreaterThanOrEqual(29)
  expect(await codeOf(await sendRequest(service, 'GET', '/login/options'))).toBe(200)
})

test('a fault can cut an answer after a given number of parts, without printing anything', async () => {
  // These spies let the output through and only count it.
  const printed = (['error', 'warn', 'info'] as const).map((kind) => vi.spyOn(console, kind))
  const read = async (cutAfter: number) => {
    service.faults.add({ path: '/login/options', times: 1, cutAfter })
    const answer = await sendRequest(service, 'GET', '/login/options')
    let text = ''
    try {
      for await (const part of answer.body ?? []) text += new TextDecoder().decode(part)
    } catch {
      // Tells a cut before the first part from one after it, by whether the start of the answer
      // was received.
      return { isBroken: true, hasArrived: text.includes('"code":200') }
    }
    return text
  }
  expect(await read(0)).toEqual({ isBroken: true, hasArrived: false })
  expect(await read(1)).toEqual({ isBroken: true, hasArrived: true })
  expect(printed.flatMap(({ mock }) => mock.calls)).toEqual([])
})

test('the push socket refuses a connection without a sign-in', async () => {
  const at = `${service.url.replace('http', 'ws')}/ws`
  const refused = new WebSocket(at)
  // `ws` emits this event when the handshake gets an ordinary HTTP answer. If the connection were
  // accepted, the promise would stay open and the test would time out.
  expect(await new Promise((done) => refused.once('unexpected-response', (_, answer) => done(answer.statusCode)))).toBe(
    403,
  )
})
