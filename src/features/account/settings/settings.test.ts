/*
 * Tests the settings logic without rendering the rows. The switches and the emergency contact talk
 * to a test service, which records requests and can be told to refuse them or lose an answer. The
 * notification test passes in its own phone functions and logs their order. Tests that need to see
 * what was really stored create a second holder or read the store, since the first holder would
 * just show its own state.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import { isOn, LAUNCH_ANIMATION, PERSONAL_RECOMMENDATIONS } from '@/shared/switches'
import { createEmergencyContact, isValidContactPhone } from './emergencyContact'
import { createNotificationSetting } from './notificationSetting'
import { needsPhoneBanner } from './restriction'
import { createRankVisibility, createStoredSwitch } from './switches'

const kit = runTestService()
/**
 * A page that never closes, so the checks of `alive` pass throughout.
 */
const page = { alive: true, onClose: () => () => {} }
const requestsTo = (method: string, path: string) =>
  kit.service.seen.filter((request) => request.method === method && request.path === path).length

test('a switch can only be changed after its value has loaded, and the new value is stored', async () => {
  const store = createPrefs(memoryShelf())
  expect(await Promise.all([LAUNCH_ANIMATION, PERSONAL_RECOMMENDATIONS].map((which) => isOn(which, store)))).toEqual([
    false,
    true,
  ])
  // The in-memory store is passed in so that the test can read the written value back from it.
  const animation = createStoredSwitch(LAUNCH_ANIMATION, undefined, store)
  // The stored value hasn't been read yet, so this call must change nothing.
  await animation.toggle()
  expect(animation.state.get().value).toBe(false)
  await vi.waitFor(() => expect(animation.state.get().loaded).toBe(true))
  await animation.toggle()
  expect([animation.state.get().value, await isOn(LAUNCH_ANIMATION, store)]).toEqual([true, true])
})

test('two taps on the ranking switch save it once, and a failed change is undone', async () => {
  const ranking = createRankVisibility(page)
  await ranking.toggle()
  await vi.waitFor(() => expect(ranking.state.get().loaded).toBe(true))
  // The first call sets `saving` before it waits for the service, so the second one finds it set
  // and returns without a request.
  await Promise.all([ranking.toggle(), ranking.toggle()])
  expect(requestsTo('PUT', '/model/activity-rank-privacy')).toBe(1)
  expect(ranking.state.get()).toMatchObject({ value: false, saving: false })
  // saved, but the answer gets lost
  kit.service.faults.add({ path: '/model/activity-rank-privacy', method: 'PUT', times: 1, loseAnswer: true })
  // Turns the value from false back to true; the lost answer must not undo it.
  await ranking.toggle()
  expect(ranking.state.get().value).toBe(true)
  // Without a method, this refuses both reading and saving, until the returned function is called.
  const refuseAll = kit.service.faults.add({ path: '/model/activity-rank-privacy', refuse: { code: 500 } })
  await ranking.toggle()
  expect(ranking.state.get()).toMatchObject({ value: true, saving: false })
  // A new holder loads at once, so it runs into the refusal and ends up as failed.
  const next = createRankVisibility(page)
  await vi.waitFor(() => expect(next.state.get().failed).toBe(true))
  refuseAll()
  // After a failed load, `toggle` loads again and doesn't flip the value, so true stays true.
  await next.toggle()
  expect(next.state.get()).toMatchObject({ value: true, loaded: true, failed: false })
})

test('if notifications are blocked, the system settings open, or the user is told where to find them', async () => {
  // The functions below read these variables at each call, so the test can change the phone's
  // answers between taps.
  let permission: 'granted' | 'denied' | 'blocked' = 'denied'
  let hasSettings = true
  const steps: string[] = []
  const setting = createNotificationSetting(page, {
    readNotificationPermission: async () => permission,
    requestNotificationPermission: async () => {
      steps.push('ask')
      return permission
    },
    openNotificationSettings: async () => {
      steps.push('settings')
      return hasSettings
    },
    explainSettings: async () => {
      steps.push('explain')
      permission = 'granted'
      return true
    },
  })
  await setting.change()
  // The answer is still "denied" after asking, which ends the change without opening the settings.
  expect(steps).toEqual(['ask'])
  permission = 'blocked'
  await setting.change()
  expect(steps).toEqual(['ask', 'settings'])
  hasSettings = false
  await setting.change()
  // The explanation sets the permission to "granted" here, and the state shows it because `change`
  // reads it again afterwards.
  expect([steps.at(-1), setting.state.get().permission]).toEqual(['explain', 'granted'])
})

test('the phone banner depends on "guest", and on "required" only if the service leaves out "guest"', () => {
  const status = { bound: false, phone: '', maxAccountsPerPhone: 3 }
  // In order: no `guest`, so `required` decides; `guest` false wins over `required` true; `guest`
  // true wins over `required` false; a bound number hides the banner in any case.
  const shown = [
    { ...status, required: true, guest: undefined },
    { ...status, required: true, guest: false },
    { ...status, required: false, guest: true },
    { ...status, required: false, guest: true, bound: true },
  ].map(needsPhoneBanner)
  expect(shown).toEqual([true, false, true, false])
  expect(needsPhoneBanner(undefined)).toBe(false)
})

// The refused numbers have four digits, 21 digits, 25 characters after trimming, and a letter. The
// 21 digits would fit the length limit, so they test the digit count alone.
test.each([
  ['12-34', false],
  ['+86 138-0000 0000', true],
  ['1'.repeat(21), false],
  ['1 '.repeat(13), false],
  ['12a45', false],
])('the phone number %s is valid: %s', (text, counts) => expect(isValidContactPhone(text)).toBe(counts))

test('an emergency contact can be saved, loaded with a custom relation, and deleted', async () => {
  const contact = createEmergencyContact(page, async () => true)
  await contact.load()
  // Both fields are invalid, but the name is checked first, so its message is the one shown.
  contact.edit({ name: ' ', phone: '1' })
  await contact.save()
  expect(contact.state.get().errorText).toBe('请填写联系人称呼')
  contact.edit({ name: ' 小林 ', phone: '13800000002', relation: '其他', detail: '表姐' })
  await contact.save()

  // The second holder has to get the contact from the service, which shows that the name was
  // trimmed and "表姐" was sent as the relation.
  const next = createEmergencyContact(page, async () => true)
  await next.load()
  expect(next.state.get()).toMatchObject({ name: '小林', relation: '其他', detail: '表姐', status: 'ready' })
  await next.remove()
  expect(next.state.get()).toMatchObject({ name: '', relation: '父母', stored: undefined })
  expect(requestsTo('DELETE', '/user/emergency-contact')).toBe(1)
})

test("a failed save keeps the entered contact, and the user sees if the service doesn't support contacts", async () => {
  const contact = createEmergencyContact(page, async () => true)
  await contact.load()
  contact.edit({ name: '妈妈', phone: '13800000002' })
  // Added after loading, so that the single refusal hits the save.
  kit.service.faults.add({ path: '/user/emergency-contact', times: 1, refuse: { code: 500, message: '稍后再来' } })
  await contact.save()
  expect(contact.state.get()).toMatchObject({ name: '妈妈', errorText: '稍后再来', stored: undefined })
  // This refusal changes the status of the whole form, where the one before set just the error
  // text.
  kit.service.faults.add({ path: '/user/emergency-contact', times: 1, refuse: { code: 404, status: 404 } })
  await contact.save()
  expect(contact.state.get()).toMatchObject({ name: '妈妈', status: 'unavailable' })
})
