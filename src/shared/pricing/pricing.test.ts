/*
 * Checks against the test service that a user's free diary turn vanishes when somebody else signs
 * in, even if a request from before the change finishes afterwards.
 */
import { expect, test } from 'vitest'
import { giveBackFreeTurn } from '#service/shared/talk/freeTurns'
import type { Person } from '#service/world/records'
import { runTestService } from '@/core/testKit'
import { aiPricing, loadBillingConfig } from '.'

const kit = runTestService()
const isFree = () => aiPricing.get().diaryFreeAvailable

test('free uses of one user are not shown to the next user', async () => {
  giveBackFreeTurn(kit.service.state.people.get('20001') as Person, 'diary')
  await loadBillingConfig()
  expect(isFree()).toBe(true)
  // Not awaited, so that the user can change before its answer is used.
  const late = loadBillingConfig()
  await kit.signIn('13800000002')
  expect(isFree()).toBe(false)
  await late
  expect(isFree()).toBe(false)
})
