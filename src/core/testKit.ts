import { afterEach, beforeEach, expect } from 'vitest'
import { type RunningService, type ServiceOptions, startService } from '#service/server'
import { session } from './session'
import { settings } from './settings'

export interface TestService {
  /** Its state, its faults on demand, and what it has seen. */
  readonly service: RunningService
  /** Somebody else uses the app from now on. */
  signIn(phoneOrUserId: string, seconds?: number): Promise<void>
}

interface TestServiceOptions extends ServiceOptions {
  /** Who is signed in when a test begins; `null` for nobody. */
  phone?: string | null
}

/**
 * Called at the head of a test file: gives each test a stand-in service of its own, with the app's one client
 * pointed at it and signed in. A test fails when the service found fault with the form of a request; one that
 * means to send such a request empties `service.seen` at its end.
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
