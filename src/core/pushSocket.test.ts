/*
 * Runs the push socket against a real local service, from signing in to signing out. The tokens
 * must be saved before `connect`, because the socket is opened for whoever the session holds.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket as NodeSocket } from 'ws'
import { type RunningService, startService } from '#service/server'
import { memoryStore } from '@/platform/secureStore'
import { createPushSocket } from './pushSocket'
import { createSession } from './session'
import { settings } from './settings'
import { socketOpener } from './socket'

let service: RunningService
beforeEach(async () => {
  service = await startService()
  Object.assign(settings, service.settings)
})
afterEach(() => service.stop())

test('the push socket receives notices until the user signs out', async () => {
  const tokens = service.signIn('13800000001')
  const session = createSession(memoryStore())
  await session.saveTokens(tokens.token, tokens.refresh_token)
  await session.saveUserId(tokens.user_id)
  const push = createPushSocket(session, socketOpener(NodeSocket as unknown as typeof WebSocket))
  const texts: string[] = []
  push.onText((text) => texts.push(text))
  await push.connect()
  expect(push.status.get()).toBe('connected')
  // Nobody is connected as 20002, so no socket takes this one, and `texts` later holds only the
  // 'like'.
  expect(service.push('20002', { type: 'not_for_us' })).toBe(0)
  service.push('20001', { type: 'like', count: 1 })
  await vi.waitFor(() => expect(texts).toEqual(['{"type":"like","count":1}']))
  await session.clearSession()
  expect(push.status.get()).toBe('disconnected')
  // The service learns of the closed connection a little later, hence the polling.
  await vi.waitFor(() => expect(service.push('all', {})).toBe(0))
  await push.connect()
  // Without a user no socket is opened, which gives 'expired' rather than an error with retries.
  expect(push.status.get()).toBe('expired')
})
