import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { WebSocket as NodeSocket } from 'ws'
import { type RunningService, startService } from '#service/server'
import { memoryStore } from '@/platform/secureStore'
import { createPushSocket } from './pushSocket'
import { createSession } from './session'
import { settings } from './settings'
import { type OpenSocket, type SocketListener, socketOpener } from './socket'

async function signedIn(tokens: { token: string; refresh_token: string; user_id: string }) {
  const session = createSession(memoryStore())
  await session.saveTokens(tokens.token, tokens.refresh_token)
  await session.saveUserId(tokens.user_id)
  return session
}

describe('with the service', () => {
  let service: RunningService
  beforeEach(async () => {
    service = await startService()
    Object.assign(settings, service.settings)
  })
  afterEach(() => service.stop())

  test('brings notices until the user signs out', async () => {
    const session = await signedIn(service.signIn('13800000001'))
    const push = createPushSocket(session, socketOpener(NodeSocket as unknown as typeof WebSocket))
    const texts: string[] = []
    push.onText((text) => texts.push(text))
    await push.connect()
    expect(push.status.get()).toBe('connected')
    expect(service.push('20002', { type: 'not_for_us' })).toBe(0)
    service.push('20001', { type: 'like', count: 1 })
    await vi.waitFor(() => expect(texts).toEqual(['{"type":"like","count":1}']))
    await session.clearSession()
    expect(push.status.get()).toBe('disconnected')
    await vi.waitFor(() => expect(service.push('all', {})).toBe(0))
  })
})

describe('with the clock in hand', () => {
  const claims = btoa(JSON.stringify({ jti: 'a', exp: 4_000_000_000 }))
  const tokens = { token: `a.${claims}.b`, refresh_token: 'r', user_id: '1' }
  let opened: { sent: string[]; isClosed: boolean; listener: SocketListener }[]
  let isReachable: boolean

  const open: OpenSocket = (_url, _headers, listener = {}) => {
    const link = { sent: [] as string[], isClosed: false, listener }
    opened.push(link)
    return {
      ready: isReachable ? Promise.resolve() : Promise.reject(new Error('no network')),
      isOpen: true,
      send: (data) => link.sent.push(String(data)),
      close: () => {
        link.isClosed = true
      },
    }
  }
  const openLinks = () => opened.filter((link) => !link.isClosed).length

  beforeEach(() => {
    vi.useFakeTimers()
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    opened = []
    isReachable = true
  })
  afterEach(() => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  })

  test('a link that leaves a ping unanswered is replaced; any text proves it alive', async () => {
    const push = createPushSocket(await signedIn(tokens), open)
    await push.connect()
    await vi.advanceTimersByTimeAsync(30_000)
    expect(JSON.parse(opened[0]?.sent[0] ?? '')).toEqual({ type: 'ping', ts: Date.now() })
    opened[0]?.listener.onText?.('{"type":"PONG"}')
    await vi.advanceTimersByTimeAsync(29_000)
    expect(push.status.get()).toBe('connected')
    await vi.advanceTimersByTimeAsync(11_000)
    expect([push.status.get(), openLinks()]).toEqual(['reconnecting', 0])
    await vi.advanceTimersByTimeAsync(2_000)
    expect([push.status.get(), openLinks()]).toEqual(['connected', 1])
  })

  test('waits 2, 4, 6 … seconds and gives up at the tenth failure', async () => {
    isReachable = false
    const push = createPushSocket(await signedIn(tokens), open)
    const start = Date.now()
    const times: number[] = []
    push.status.watch((status) => status === 'connecting' && times.push((Date.now() - start) / 1000))
    await push.connect()
    await vi.advanceTimersByTimeAsync(600_000)
    expect(times).toEqual([0, 2, 6, 12, 20, 30, 42, 56, 72, 90])
    expect([push.status.get(), openLinks()]).toEqual(['error', 0])
  })

  test('a return to the app during a reconnect leaves one link', async () => {
    const push = createPushSocket(await signedIn(tokens), open)
    await push.connect()
    opened[0]?.listener.onEnd?.()
    expect(push.status.get()).toBe('reconnecting')
    await Promise.all([push.connect(), push.connect()])
    await vi.advanceTimersByTimeAsync(20_000)
    expect(opened).toHaveLength(2)
  })

  test('a sign-out while connecting leaves nothing open, and a missing session asks for none', async () => {
    const session = await signedIn(tokens)
    const push = createPushSocket(session, open)
    const connecting = push.connect()
    await session.clearSession()
    await connecting
    expect([push.status.get(), openLinks()]).toEqual(['disconnected', 0])
    await push.connect()
    expect(push.status.get()).toBe('expired')
  })
})
