/*
 * Checks `followChanges` against the test service: overlapping taps, a refusal, a record that is
 * loaded meanwhile and a change of user. `changeOf` reads one person's entry, which is undefined
 * once a record has settled it.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { followChanges } from './follow'

const app = runTestService()
const changeOf = (id: string) => followChanges.state.get().get(id)

test('a second tap waits for the first, and a refusal puts only this person back', async () => {
  const { faults } = app.service
  const first = followChanges.setFollowing('20002', true)
  expect(changeOf('20002')).toMatchObject({ following: true, busy: true })
  expect(await followChanges.setFollowing('20002', false)).toBe(false)
  await first
  faults.add({ path: '/notice/unfollowUser', times: 1, refuse: { code: 500 } })
  // The expectation is attached before the next await, so the rejection already has a handler when
  // it comes.
  const refused = expect(followChanges.setFollowing('20002', false)).rejects.toThrow()
  await followChanges.setFollowing('20003', true)
  await refused
  expect([changeOf('20002'), changeOf('20003')]).toMatchObject([{ following: true }, { following: true, busy: false }])
})

test('a record settles what was tapped before it was asked for, not what was tapped since', async () => {
  await followChanges.setFollowing('20002', true)
  let answer = () => {}
  const asked = followChanges.renewedBy(
    () => new Promise<void>((done) => (answer = done)),
    () => ['20002', '20003'],
  )
  // 20002 was tapped before the load began and 20003 during it, so the answer removes the first
  // entry and keeps the second.
  await followChanges.setFollowing('20003', true)
  answer()
  await asked
  expect([changeOf('20002'), changeOf('20003')?.following]).toEqual([undefined, true])
  await app.signIn('13800000002')
  expect(followChanges.state.get().size).toBe(0)
})
