import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { phoneBindingStatus } from '../phoneBinding'
import { prompts } from '../prompts'
import { session } from '../session'
import { settings } from '../settings'
import { runTestService } from '../testKit'
import {
  apiGet,
  apiPost,
  apiStream,
  askList,
  askObject,
  hasCode,
  isFailureTold,
  isPhoneBindRequired,
  raisingCall,
  readEventStream,
} from '.'

const app = runTestService()

beforeEach(() => {
  for (const name of ['bindPhone', 'restriction', 'safety'] as const) vi.spyOn(prompts, name).mockReturnValue(undefined)
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => undefined,
    (error) => error,
  )

test('requests with special characters, long numbers and files arrive unchanged with a valid signature', async () => {
  const { service } = app
  const body = { text: '晚安 "🌙"\n', id: '9007199254740993' }
  await failureOf(apiPost('/nobody/home', { body, query: { 名字: '沈 砚&=+', page: 0, none: undefined } }))
  const form = new FormData()
  form.append('file', new Blob(['x']), 'x.png')
  await apiPost('/upload/uploadImage', { body: form })
  expect(service.seen).toMatchObject([
    { status: 404, body, query: { 名字: '沈 砚&=+', page: '0' } },
    { status: 200, body: { file: expect.any(File) } },
  ])
  service.seen.length = 0
})

test("if the device's clock is wrong, the client uses the service's time and repeats the request", async () => {
  const { service } = app
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 86_400_000 })
  // the clock is a day slow, but the tokens are still valid
  const { success } = await apiGet('/login/phoneStatus')
  expect([success, service.seen.map(({ status }) => status)]).toEqual([true, [403, 200]])
  await apiGet('/login/phoneStatus')
  expect(service.seen).toHaveLength(3)
  vi.useRealTimers()
  await apiGet('/login/options')
  service.seen.length = 0
})

test('a lost answer is reported as a connection error, even if the browser repeated the request', async () => {
  const { fetch } = globalThis
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    await fetch(...request)
    return fetch(...request)
  })
  expect(await failureOf(apiPost('/login/sms/send', { body: { phone: '13800000001' } }))).toMatchObject({
    kind: 'connection',
    answer: undefined,
  })
  expect(app.service.seen.map(({ status }) => status)).toEqual([200, 403])
  app.service.seen.length = 0
})

test('an answer that requires a phone number opens the prompt, except during the sign-in', async () => {
  const { faults } = app.service
  faults.add({ path: '*', refuse: { code: 42830, message: '请先绑定' } })
  const refusal = await failureOf(raisingCall('发布失败', apiPost('/post/create', { body: {} })))
  expect([isPhoneBindRequired(refusal), refusal.message]).toEqual([true, '请先绑定'])
  expect(isFailureTold(refusal)).toBe(true)
  expect(vi.mocked(prompts.bindPhone).mock.calls).toEqual([['请先绑定']])
  expect(phoneBindingStatus.get()).toMatchObject({ guest: true, bound: false, maxAccountsPerPhone: 3 })

  phoneBindingStatus.reset()
  await failureOf(apiGet('/login/phoneStatus'))
  const untold = await failureOf(apiGet('/pet', { options: { extra: { skipPhoneBindPrompt: true } } }))
  expect([isPhoneBindRequired(untold), isFailureTold(untold)]).toEqual([true, false])
  expect(phoneBindingStatus.get()?.guest).toBe(true)
  expect(prompts.bindPhone).toHaveBeenCalledTimes(1)

  faults.clear()
  faults.add({ path: '*', refuse: { code: 42830, status: 403 } })
  expect(isPhoneBindRequired(await failureOf(apiStream('/ai/Chat/stream', { body: {} })))).toBe(true)
  expect(prompts.bindPhone).toHaveBeenCalledTimes(2)
})

test('an error code is found in the body or in the HTTP status', async () => {
  const { faults } = app.service
  const refusals = [{ code: 40201 }, { code: 40201, status: 402 }, { code: 500, status: 409 }]
  const found: boolean[][] = []
  for (const refuse of refusals) {
    faults.add({ path: '*', times: 1, refuse })
    const error = await failureOf(raisingCall('失败', apiPost('/ai/Chat', { body: {} })))
    found.push([hasCode(error, 40201), hasCode(error, 404, 409), isFailureTold(error)])
  }
  expect(found).toEqual([
    [true, false, false],
    [true, false, false],
    [false, true, false],
  ])
})

test('an answer with data of the wrong type throws the message given for it', async () => {
  const answer = (data: unknown) => {
    app.service.faults.add({ path: '*', times: 1, refuse: { code: 200, data } })
    return apiGet('/agent')
  }
  expect([await askObject('失败', answer({ id: 1 })), await askList('失败', answer([]))]).toEqual([{ id: 1 }, []])
  // the request may have been carried out and paid
  const unclear = { name: 'UnclearAnswerError', message: '失败' }
  for (const data of [[], 'text', null]) await expect(askObject('失败', answer(data))).rejects.toMatchObject(unclear)
  for (const data of [{}, null]) await expect(askList('失败', answer(data), '格式异常')).rejects.toThrow('格式异常')
})

test('every refusal of a restricted account opens one notice, also for streams', async () => {
  const { faults } = app.service
  faults.add({ path: '*', times: 1, refuse: { code: 42910, data: { reason: '辱骂' }, message: '' } })
  const refusal = await failureOf(raisingCall('发送失败', apiPost('/ai/Chat', { body: {} })))
  expect(refusal.message).toBe('由于多次发送违规内容，聊天功能已被暂停')
  expect(vi.mocked(prompts.restriction).mock.calls).toMatchObject([[{ kind: 'chatSuspended', reason: '辱骂' }]])

  faults.add({ path: '*', times: 1, refuse: { code: 42920, status: 403 } })
  expect(isFailureTold(await failureOf(apiStream('/ai/Chat/stream', { body: {} })))).toBe(true)
  expect(prompts.restriction).toHaveBeenLastCalledWith(expect.objectContaining({ kind: 'youthModeBlocked' }))
  expect(prompts.restriction).toHaveBeenCalledTimes(2)
})

test('timeouts, cancelled requests and lost connections have different errors', async () => {
  const { faults } = app.service
  const words = async (call: Promise<never> | Promise<object>) => (await failureOf(call)).message
  const ask = (options = {}) => raisingCall('', apiGet('/login/options', options)) as Promise<never>
  faults.add({ path: '*', times: 1, loseAnswer: true })
  expect(await words(ask())).toBe('网络连接失败')

  const giveUp = new AbortController()
  faults.add({ path: '*', delay: Number.POSITIVE_INFINITY })
  setTimeout(() => giveUp.abort(), 20)
  expect(await failureOf(apiGet('/login/options', { signal: giveUp.signal }))).toMatchObject({ kind: 'cancelled' })
  expect(await words(ask({ signal: AbortSignal.timeout(20) }))).toBe('请求超时，请检查网络')

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const waiting = words(ask({ options: { receiveTimeout: 1000 } }))
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await waiting).toBe('请求超时，请检查网络')
  const hurried = words(ask({ options: { answerWithin: 1000 } }))
  await vi.advanceTimersByTimeAsync(1000)
  expect(await hurried).toBe('请求超时，请检查网络')
})

/** Answers every request with these parts, then breaks off or ends. */
async function answerWith(parts: string[], { type = 'text/event-stream', breakOff = false } = {}) {
  const seen: (string | undefined)[] = []
  const server = createServer(async (request, response) => {
    seen.push(request.headers.authorization)
    response.writeHead(200, { 'content-type': type })
    for (const part of parts) {
      response.write(Buffer.from(part, 'latin1'))
      await new Promise((done) => setTimeout(done, 5))
    }
    breakOff ? response.destroy() : response.end()
  })
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  return { seen, server, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}` }
}

const latin = (text: string) => Buffer.from(text).toString('latin1')

test('stream events are complete however the network splits them, and a broken stream throws an error', async () => {
  const text = latin('event: delta\ndata: {"content":"晚"}\n\ndata: a\ndata:  b\n\n: ping\n\ndata: [DONE]')
  const read = async (server: { url: string }) => {
    settings.apiBaseUrl = server.url
    const items: unknown[] = []
    for await (const item of readEventStream(await apiStream('/ai/Chat/stream', { body: {} }))) items.push(item)
    return items
  }
  const whole = await answerWith([text.slice(0, 34), text.slice(34, 50), text.slice(50)])
  expect(await read(whole)).toEqual([
    { event: 'delta', data: '{"content":"晚"}' },
    { event: '', data: 'a\n b' },
    { event: '', data: '[DONE]' },
  ])
  const plain = await answerWith(['{"code":40071,', '\n"message":""}'], { type: 'application/json' })
  expect(await read(plain)).toEqual([{ event: '', data: '{"code":40071,\n"message":""}', isPlain: true }])
  const broken = await answerWith([text], { breakOff: true })
  expect(await failureOf(read(broken))).toMatchObject({ name: 'ApiException', message: '网络连接失败' })
  for (const { server } of [whole, plain, broken]) server.close()
})

test('the sign-in page of a wireless network counts as a lost connection', async () => {
  const portal = await answerWith(['<script>location.href = "http://10.1.1.1/signIn"</script>'], { type: 'text/html' })
  // neither a success nor a refusal
  const failure = await failureOf(apiPost(`${portal.url}/user/buyEnergy`))
  expect(failure).toMatchObject({ kind: 'connection', answer: undefined })
  portal.server.close()
})

test('long ids keep all their digits, and other hosts do not get the access token', async () => {
  const other = await answerWith(['{"code":200,"data":{"id":9007199254740993}}'], { type: 'application/json' })
  expect((await apiGet(`${other.url}/agent`)).data).toEqual({ id: '9007199254740993' })
  expect(await session.readAccessToken()).toBeTruthy()
  expect(other.seen).toEqual([undefined])
  other.server.close()
})
