/*
 * Drives the title centre against the test service and checks the worn title, the toast and the
 * number of requests. Faults added to the service play a lost answer and a refusal. The last test
 * calls the text functions directly, with titles made by hand.
 */
import { beforeEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import { type TitleAward, titleButtonLabel, titleSourceText, titleValidityText } from './titleAward'
import { createTitleCentre } from './titleCentre'

const app = runTestService()
beforeEach(() => toastSlot.clear())

/**
 * Creating the centre starts the first load, so this only waits for its value. The returned
 * functions read the holder at each call and therefore see later loads.
 */
async function openCentre() {
  const centre = createTitleCentre()
  await expect.poll(() => centre.titles.state.get().value).toBeDefined()
  const titleOf = (code: string) => {
    const title = centre.titles.state.get().value?.titles.find((one) => one.code === code)
    if (!title) throw new Error(code)
    return title
  }
  return { centre, titleOf, worn: () => centre.titles.state.get().value?.worn?.code }
}

const sent = (path: string) => app.service.seen.filter((request) => request.path === path).length

test('only a valid title can be worn, and only one change is sent at a time', async () => {
  const { centre, titleOf, worn } = await openCentre()
  await centre.wear(titleOf('daily_runner_up'))
  // wear sends nothing unless the title is active and has an award id.
  expect(sent('/title/equip')).toBe(0)
  // The first call sets busy before it waits for anything, so the other two find it set and
  // return: one equip, no unequip.
  await Promise.all([centre.wear(titleOf('veteran_player')), centre.wear(titleOf('daily_champion')), centre.takeOff()])
  expect([worn(), toastSlot.get()?.text, sent('/title/equip'), sent('/title/unequip')]).toEqual([
    'veteran_player',
    '已佩戴「老玩家」',
    1,
    0,
  ])
  await centre.takeOff()
  expect([worn(), centre.busy.get()]).toEqual([undefined, undefined])
})

test('a title counts as worn if only the answer gets lost', async () => {
  const { centre, titleOf, worn } = await openCentre()
  // The request fails for the caller although the change was made, so wear has to learn from
  // freshly fetched titles that it worked.
  app.service.faults.add({ path: '/title/equip', times: 1, loseAnswer: true })
  await centre.wear(titleOf('veteran_player'))
  expect([worn(), toastSlot.get()?.text]).toEqual(['veteran_player', '已佩戴「老玩家」'])
})

test('a refused title is not worn, and the reason is shown', async () => {
  const { centre, titleOf } = await openCentre()
  app.service.faults.add({ path: '/title/equip', refuse: { code: 400, message: '称号已被收回' } })
  await centre.wear(titleOf('veteran_player'))
  // titleOf reads the holder again, so this is the state after the refusal and not the object
  // given to wear.
  expect([toastSlot.get()?.text, titleOf('veteran_player').equipped]).toEqual(['称号已被收回', false])
})

test('texts say how long a title is valid and where it comes from', () => {
  const veteran = { code: 'veteran_player', validUntil: undefined }
  // Months count from 0: (2026, 2, 7, 9, 5) is 7 March, 09:05.
  const until = (...time: [number, number, number, number?, number?]) => ({ code: 'x', validUntil: new Date(...time) })
  // An end in 2099 or later counts as permanent. Without an end only the veteran title does, and
  // `x` gets the text for an unknown end.
  expect(
    [veteran, { code: 'x', validUntil: undefined }, until(2099, 11, 31), until(2026, 2, 7, 9, 5)].map(
      titleValidityText,
    ),
  ).toEqual(['永久有效', '有效至 未知', '永久有效', '有效至 03月07日 09:05'])
  // `active` is left out and undefined counts as not active, so this title was won but has run
  // out, and the day of the last win is shown.
  const expired = { code: 'x', obtained: true, settledAt: new Date(2026, 2, 7) } as TitleAward
  expect([titleButtonLabel(expired), titleSourceText(expired)]).toEqual(['已过期', '最近获得 03月07日'])
  expect(titleSourceText({ ...veteran, obtained: false } as TitleAward)).toBe('由官方发放')
})
