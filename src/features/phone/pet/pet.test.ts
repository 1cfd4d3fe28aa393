/*
 * Tests the shared pet against a test service that can lose, delay or refuse answers, then the
 * reading of raw fields on its own. The first four tests are about order: retries, overlapping
 * requests and a second page must not count a care twice or bring back an older pet. Most of them
 * start from `openHome`, which loads the pet and adopts it.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { toastSlot } from '@/ui/feedback/slots'
import { levelShare, readCareResult, readPet } from './petState'
import { createSharedPet } from './sharedPet'

const app = runTestService()
const AGENT = '10001'

/**
 * `pet` is a function so that each call reads the current value, not the one from the moment of
 * adoption.
 */
async function openHome() {
  const shared = createSharedPet(openTestPage(), AGENT)
  await shared.refresh()
  await shared.adopt()
  return { shared, pet: () => shared.pet.state.get().value }
}

test("feeding the pet counts once, however often the service's answer is lost", async () => {
  const { shared, pet } = await openHome()
  app.service.faults.add({ path: '/deziv/pet/action', times: 1, loseAnswer: true })
  // PLAY is called while FEED is still running and has no effect: the experience ends at 8, not at
  // 8 + 10 = 18.
  await Promise.all([shared.care('FEED'), shared.care('PLAY')])
  expect([pet()?.experience, shared.state.get().bubble]).toEqual([8, expect.stringContaining('成长 +8')])

  // both answers get lost now, so the next FEED is a repeat with the same id
  app.service.faults.add({ path: '/deziv/pet/action', times: 2, loseAnswer: true })
  await shared.care('FEED')
  expect([shared.state.get(), toastSlot.get()?.text]).toMatchObject([{ caring: undefined, bubble: undefined }, /./])
  await shared.care('PLAY')
  await shared.care('FEED')
  // The second 8 belongs to the FEED whose answers were lost, and 10 to PLAY. The repeated FEED
  // adds nothing. The check polls because the number may arrive after `care` has resolved.
  await vi.waitFor(() => expect(pet()?.experience).toBe(8 + 8 + 10))
  // The repeat is settled by now, so this FEED counts as a new one.
  await shared.care('FEED')
  expect(pet()?.experience).toBe(8 + 8 + 10 + 8)
})

test("a load that started before the pet's clothes were changed does not undo that", async () => {
  const { shared, pet } = await openHome()
  // Holds the load back, so that it ends after the ribbon is put on although it began before.
  app.service.faults.add({ path: '/deziv/pet/state', times: 1, delay: 40 })
  const loading = shared.refresh()
  await shared.dress('HEAD', 'ribbon_mint')
  await loading
  expect(pet()?.equipped).toEqual({ HEAD: 'ribbon_mint' })
  await shared.dress('HEAD', null)
  expect(pet()?.equipped).toEqual({})
  // The wand is not put on here, and `dressing` must be cleared all the same.
  await shared.dress('HAND', 'wand_mint')
  expect([pet()?.equipped, shared.state.get().dressing]).toEqual([{}, undefined])
})

test('a late answer to feeding the pet does not undo a later change of its clothes', async () => {
  const { shared, pet } = await openHome()
  // Does nothing until the stub swaps in the `resolve` of the promise that holds the answer back.
  let answer = () => {}
  const { fetch } = globalThis
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    // The real request goes first, so the service has already handled the feeding and only its
    // answer is late.
    const answered = await fetch(...request)
    if (String(request[0]).includes('/pet/action')) await new Promise<void>((resolve) => (answer = resolve))
    return answered
  })
  const caring = shared.care('FEED')
  // The ribbon must come after the service has seen the feeding. Otherwise the held answer could
  // already contain it and the test would prove nothing.
  await vi.waitFor(() => expect(app.service.seen.at(-1)?.path).toBe('/deziv/pet/action'))
  await shared.dress('HEAD', 'ribbon_mint')
  answer()
  await caring
  vi.unstubAllGlobals()
  // Both changes must survive: the experience from the late answer and the ribbon from the later
  // request.
  await vi.waitFor(() => expect(pet()).toMatchObject({ experience: 8, equipped: { HEAD: 'ribbon_mint' } }))
})

test('if the pet was already adopted on another device, a refused adoption shows it', async () => {
  // Loads before `openHome` adopts the pet, so this page still holds it as not adopted.
  const late = createSharedPet(openTestPage(), AGENT)
  await late.refresh()
  await openHome()
  app.service.faults.add({ path: '/deziv/pet/adopt', times: 1, refuse: { code: 400, message: '它已经到家了' } })
  await late.adopt()
  await vi.waitFor(() => expect(late.pet.state.get().value?.adopted).toBe(true))
})

test("the pet's reaction contains the experience gained, or the daily limit if nothing was gained", () => {
  const say = (fields: object) => readCareResult({ reaction: '喵', state: {}, ...fields }).words
  // The limit is mentioned only if nothing was gained: with 5 gained, the flag is ignored. Both
  // spellings of the field names are accepted.
  expect([
    say({ daily_limit_reached: true }),
    say({ dailyLimitReached: true, experienceGained: 5 }),
    say({ experience_gained: 0 }),
  ]).toEqual(['喵\n今天的成长值已满，照料状态仍然更新。', '喵\n成长 +5', '喵'])
  expect(() => readCareResult({ reaction: '喵' })).toThrow('互动失败，请稍后再试')
  // A blank name falls back to the default, a numeric id becomes text, the slot becomes upper
  // case, and the item without an id is dropped.
  expect(
    readPet({ pet_name: ' ', equipped: { head: 7 }, catalog: [{}, { item_id: 7, category: 'head' }] }),
  ).toMatchObject({
    name: '糯团',
    equipped: { HEAD: '7' },
    catalog: [{ id: '7', slot: 'HEAD' }],
  })
  // 20 of 0 gives 0 instead of a division by zero, and 20 of 10 is capped from 2 to 1.
  expect([0, 10].map((next) => levelShare(readPet({ currentLevelExperience: 20, nextLevelExperience: next })))).toEqual(
    [0, 1],
  )
})
