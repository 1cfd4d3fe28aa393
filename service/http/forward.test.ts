import { once } from 'node:events'
import { createServer } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import type { Duplex } from 'node:stream'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket, WebSocketServer } from 'ws'
import { createPushSocket } from '@/core/pushSocket'
import { createSession } from '@/core/session'
import { settings } from '@/core/settings'
import { socketOpener } from '@/core/socket'
import { memoryStore } from '@/platform/secureStore'
import { type RunningService, startService } from '../server'
import { pause } from './answers'
import { forwardService } from './forward'
import { sendRequest } from './sendRequest'

let real: RunningService
let near: Awaited<ReturnType<typeof forwardService>>
beforeEach(async () => {
  real = await startService()
  near = await forwardService({ to: real.url })
})
afterEach(async () => {
  await near.stop()
  await real.stop()
})

test('signed requests are forwarded to the real service and answered, except for code of an older build', async () => {
  const { token } = real.signIn('13800000001')
  const through = { url: near.url, settings: real.settings }
  const answer = await sendRequest(through, 'GET', '/login/phoneStatus?name=%E6%99%9A%20a', { token })
  expect(answer.headers.get('content-encoding')).toBe('gzip')
  expect(await answer.json()).toMatchObject({ code: 200, data: { bound: true } })
  const { refresh_token } = real.signIn('13800000001')
  const refreshed = await sendRequest(through, 'POST', '/login/refresh', { body: { refresh_token } })
  expect(refreshed.status).toBe(200)
  expect((await fetch(`${near.url}/assets/SettingsPage-Ab12.js`)).status).toBe(404)
  expect(real.wrongRequests()).toEqual([])
  real.faults.add({ path: '/login/options', loseAnswer: true })
  await expect(sendRequest(through, 'GET', '/login/options')).rejects.toThrow()
})

test('a push socket that is forwarded signs in at the real service and receives messages', async () => {
  Object.assign(settings, real.settings, { apiBaseUrl: near.url })
  const session = createSession(memoryStore())
  const { token, refresh_token, user_id } = real.signIn('13800000001')
  await session.saveTokens(token, refresh_token)
  await session.saveUserId(user_id)
  const push = createPushSocket(session, socketOpener(WebSocket as unknown as typeof globalThis.WebSocket))
  const text = new Promise<string>((done) => push.onText(done))
  await push.connect()
  expect(real.push(user_id, '晚安')).toBe(1)
  expect(await text).toBe('晚安')
  push.disconnect()
})

test('pings of the real service are answered by the phone, not by the forwarding server', async () => {
  const far = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(far, 'listening')
  const service = await forwardService({ to: `http://127.0.0.1:${(far.address() as AddressInfo).port}` })
  const ping = async (phone: WebSocket) => {
    const [connection] = (await once(far, 'connection')) as [WebSocket]
    const pong = once(connection, 'pong')
    if (phone.readyState === WebSocket.CONNECTING) await once(phone, 'open')
    connection.ping('1')
    return Promise.race([pong.then(String), once(phone, 'ping').then(() => pause(100))])
  }
  const address = `${service.url.replace('http', 'ws')}/ws`
  expect(await ping(new WebSocket(address))).toBe('1')
  expect(await ping(new WebSocket(address, { autoPong: false }))).toBeUndefined()
  await service.stop()
  far.close()
})

test('only socket paths are forwarded, and a refused socket leaves no open connection', async () => {
  const opened: string[] = []
  const far = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  far.on('connection', (_, { url }) => opened.push(url ?? ''))
  await once(far, 'listening')
  const service = await forwardService({ to: `http://127.0.0.1:${(far.address() as AddressInfo).port}/api` })
  const open = async (path: string) => {
    const phone = connect(Number(new URL(service.url).port), '127.0.0.1')
    // not from a browser, because the key is missing
    phone.write(`GET ${path} HTTP/1.1\r\nHost: 127.0.0.1\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`)
    const [answer] = await once(phone, 'data')
    return String(answer).split(' ')[1]
  }
  expect(await Promise.all(['/ws/..%2Fadmin', '/api/..%2Fadmin', '/admin'].map(open))).toEqual(['404', '404', '404'])
  expect(await Promise.all(['/ws/live/1', '/api/call'].map(open))).toEqual(['400', '400'])
  expect(opened.sort()).toEqual(['/api/call', '/ws/live/1'])
  await vi.waitFor(() => expect(far.clients.size).toBe(0))
  await service.stop()
  far.close()
})

test('a phone that disconnects while its socket opens ends the forwarded connection without a crash', async () => {
  const slow = createServer()
  const asked = new Promise<Duplex>((done) => slow.on('upgrade', (_, stream) => done(stream)))
  await new Promise<void>((ready) => slow.listen(0, '127.0.0.1', ready))
  const service = await forwardService({ to: `http://127.0.0.1:${(slow.address() as AddressInfo).port}` })
  const phone = connect(Number(new URL(service.url).port), '127.0.0.1')
  const key = 'Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13'
  phone.write(`GET /ws HTTP/1.1\r\nHost: 127.0.0.1\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n${key}\r\n\r\n`)
  const far = (await asked).resume()
  phone.resetAndDestroy()
  await once(far, 'end')
  far.destroy()
  await service.stop()
  slow.close()
})
