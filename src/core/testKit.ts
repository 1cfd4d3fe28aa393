import { afterEach, beforeEach, expect } from 'vitest'
import { type RunningService, type ServiceOptions, startService } from '#service/server'
import { session } from './session'
import { settings } from './settings'

export interface TestService {
  /** With its state, its faults and the requests it received. */
  readonly service: RunningService
  /** Signs in another user. */
  signIn(phoneOrUserId: string, seconds?: number): Promise<void>
}

interface TestServiceOptions extends ServiceOptions {
  /** Who is signed in when a test begins; `null` for nobody. */
  phone?: string | null
}

/**
 * Call it at the top of a test file: each test gets its own stand-in service, and the app's client uses it, signed in.
 * A test fails if the service found a malformed request. Tests that send one on purpose empty `service.seen` at their
 * end.
 */
export function runTestService({ phone = '13800000001', ...options }: TestServiceOptions = {}): TestService {
  let service: RunningService
  const signIn = async (phoneOrUserId: string, seconds?: number) => {
    const { token, refresh_token, user_id } = service.signIn(phoneOrUserId, seconds)
    await session.saveTokens(token, refresh_token)
    await session.saveUserId(user_id)
  }
  beforeEach(async () => {
    service = await startService(options)
    Object.assign(settings, service.settings)
    await session.clearSession()
    if (phone) await signIn(phone)
  })
  afterEach(async () => {
    await service.stop()
    expect(service.wrongRequests()).toEqual([])
  })
  return {
    get service() {
      return service
    },
    signIn,
  }
}
