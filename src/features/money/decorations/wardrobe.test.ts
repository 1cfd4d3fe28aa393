/*
 * Tests buying, wearing and taking off frames and bubbles against the test service, including lost
 * answers, refusals and a changed price. A test opens a wardrobe, loads its catalogue, acts on it,
 * and then compares the items, the last toast and the user's energy ledger. The ledger shows what
 * was really paid, even where the answer never arrived.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { equippedBubble } from '@/shared/chatBubble/equippedBubble'
import { toastSlot } from '@/ui/feedback/slots'
import { showIconNotice } from '@/ui/sheets'
import { frameValidityText, readAvatarFrameItem } from './records'
import { createBubbleWardrobe, createFrameWardrobe } from './wardrobes'

vi.mock('@/ui/sheets', () => ({ showIconNotice: vi.fn() }))

const kit = runTestService()
/**
 * Looked up on each call and not kept, so the helpers see the service's state at that moment.
 */
const purse = () => kit.service.state.people.get('20001')?.purse
/**
 * The changes in the energy ledger. One purchase for 120 energy shows as [-120].
 */
const spent = () =>
  purse()
    ?.ledger('energy')
    .map(({ change }) => change)
const told = () => toastSlot.get()?.text

/**
 * `find` searches the current catalogue, so call it again after an action to see the new `owned`
 * and `equipped`. The cast drops `undefined`: a code that isn't in the catalogue fails where the
 * result is used.
 */
async function visitFrames() {
  const frames = createFrameWardrobe()
  await frames.catalogue.refresh()
  const all = () => frames.catalogue.state.get().value?.items ?? []
  const find = (code: string) => all().find((frame) => frame.code === code) as ReturnType<typeof all>[number]
  return { frames, all, find }
}

// The tests share the toast slot. Without this, a text from one test could be read by the next.
beforeEach(() => toastSlot.clear())

test('an avatar frame is bought once, worn at once, and can be taken off', async () => {
  const { frames, all, find } = await visitFrames()
  const energy = purse()?.energy ?? 0
  // Both purchases start together. The first one occupies the wardrobe, so the second is turned
  // away and the ledger holds a single entry of -120.
  await Promise.all([frames.buy(find('cat_paw_milk')), frames.buy(find('ocean_soda'))])
  expect([spent(), told()]).toEqual([[-120], '头像框已收入衣橱，已佩戴 牛奶猫爪'])
  expect(
    all()
      .filter(({ equipped }) => equipped)
      .map(({ code }) => code),
  ).toEqual(['cat_paw_milk'])
  expect(frames.catalogue.state.get().value?.energy).toBe(energy - 120)
  expect(find('stardust_halo').owned).toBe(true)
  await frames.takeOff()
  expect([all().some(({ equipped }) => equipped), told()]).toEqual([false, '已恢复默认头像'])
  // Taking the frame off counts as a change too, and the wardrobe is free for the next action.
  expect(frames.state.get()).toEqual({ busyId: undefined, changed: true })
})

test('while one frame is being bought, a tap on another one tells the user to wait', async () => {
  const { frames, find } = await visitFrames()
  const buying = frames.buy(find('cat_paw_milk'))
  // A second tap on the frame that is being bought is dropped without a toast. A tap on another
  // frame does get one.
  await frames.buy(find('cat_paw_milk'))
  expect(told()).toBeUndefined()
  await frames.buy(find('ocean_soda'))
  expect(told()).toBe('上一件还没处理好，请稍后再试')
  // The ledger is compared after the first purchase has ended, so a second payment would show up
  // in it.
  await buying
  expect(spent()).toEqual([-120])
})

test('a purchase whose answer is lost is paid once, and wearing an owned frame is free', async () => {
  const first = await visitFrames()
  // The purchase is carried out but its answer is lost. The catalogue is refused as well, so the
  // wardrobe can't find out and the frame still looks unowned.
  kit.service.faults.add({ path: '/avatar-frames/*', times: 1, loseAnswer: true })
  const noCatalogue = kit.service.faults.add({ path: '/avatar-frames', refuse: { code: 500 } })
  await first.frames.buy(first.find('lucky_clover'))
  expect(first.find('lucky_clover').owned).toBe(false)
  noCatalogue()
  // Trying again finishes the first purchase: the ledger has one entry of -90, not two.
  await first.frames.buy(first.find('lucky_clover'))
  expect([spent(), told()]).toEqual([[-90], '头像框已收入衣橱，已佩戴 幸运四叶草'])
  // The frame is owned by now, so `buy` costs nothing more.
  await first.frames.buy(first.find('lucky_clover'))
  expect(spent()).toEqual([-90])
})

test('after a lost answer, the catalogue shows whether a frame was bought or taken off', async () => {
  const { frames, find } = await visitFrames()
  // Each fault is used up by one request of its method. POST loses the answer to the purchase, PUT
  // the one to wearing the frame, and DELETE the one to taking it off.
  const loseAnswer = (method: string) =>
    kit.service.faults.add({ path: '/avatar-frames/*', method, times: 1, loseAnswer: true })
  const energy = purse()?.energy ?? 0
  loseAnswer('POST')
  loseAnswer('PUT')
  await frames.buy(find('ocean_soda'))
  expect([find('ocean_soda').equipped, told()]).toEqual([true, '头像框已收入衣橱，已佩戴 海盐汽水'])
  // The shown energy must drop by the price although neither answer arrived.
  expect(frames.catalogue.state.get().value?.energy).toBe(energy - find('ocean_soda').priceEnergy)
  loseAnswer('DELETE')
  await frames.takeOff()
  expect([find('ocean_soda').equipped, told()]).toEqual([false, '已恢复默认头像'])
})

test('a frame stays in the wardrobe if it was bought but putting it on fails', async () => {
  const { frames, find } = await visitFrames()
  // PUT is refused but POST isn't, so the frame is paid for and then can't be put on. The toast
  // joins the text for the purchase with the service's message.
  kit.service.faults.add({ path: '/avatar-frames/*', method: 'PUT', refuse: { code: 500, message: '稍后再试' } })
  await frames.buy(find('winter_bell'))
  expect([find('winter_bell').owned, find('winter_bell').equipped, told()]).toEqual([
    true,
    false,
    '头像框已收入衣橱，稍后再试',
  ])
  // `changed` is about what is worn. Owning one more frame leaves it false.
  expect(frames.state.get()).toEqual({ busyId: undefined, changed: false })
})

test('without enough energy, a purchase shows how much is missing and costs nothing', async () => {
  const { frames, find } = await visitFrames()
  // Books the difference that leaves exactly 50 energy: a user with 500 gets an entry of -450. The
  // frame costs 460, so 410 are missing.
  purse()?.book('energy', 50 - (purse()?.energy ?? 0), '花掉')
  await frames.buy(find('velvet_crown'))
  expect([told(), vi.mocked(showIconNotice).mock.calls]).toMatchObject([
    undefined,
    [[{ title: '能量不足', message: '能量不足，还差 410 能量', actionLabel: '获取能量' }]],
  ])
  // The new sum may reach the catalogue after `buy` has returned, so the test waits for it.
  await vi.waitFor(() => expect(frames.catalogue.state.get().value?.energy).toBe(50))
  // The ledger isn't empty because of the entry booked above, so look for the price of the frame
  // alone.
  expect(spent()?.filter((change) => change === -find('velvet_crown').priceEnergy)).toEqual([])
})

test('buying, wearing and taking off a bubble changes the bubble in the chat', async () => {
  const bubbles = createBubbleWardrobe()
  await bubbles.catalogue.refresh()
  // Relies on the order of the test catalogue: the first bubble can be worn without a purchase,
  // and the second costs 80.
  const [free, mint] = bubbles.catalogue.state.get().value?.items ?? []
  if (!free || !mint) throw new Error('no bubbles')
  await bubbles.wear(free)
  expect(equippedBubble.state.get().value?.styleKey).toBe('clean_ink')
  await bubbles.buy(mint)
  expect([equippedBubble.state.get().value?.styleKey, spent()]).toEqual(['mint_mochi', [-80]])
  await bubbles.takeOff()
  expect(equippedBubble.state.get().value).toBeUndefined()
})

test('a frame that comes with a title shows how long it is valid', () => {
  // Mixes spellings and types on purpose: the id is a string, the source type is in lower case,
  // and 'yes' doesn't count as true.
  const frame = readAvatarFrameItem({ id: '12', sourceType: 'title', valid_until: '2026-12-31 23:59:00', owned: 'yes' })
  expect([frame.id, frame.owned, frame.timeLimited, frameValidityText(frame)]).toEqual([
    12,
    false,
    true,
    '有效至 12月31日 23:59',
  ])
  expect(frameValidityText({ ...frame, validUntil: undefined })).toBe('限时拥有')
})

test('a purchase whose answer is lost is found even if the catalogue is refreshed at the same time', async () => {
  const { frames, find } = await visitFrames()
  kit.service.faults.add({ path: '/avatar-frames/*', method: 'POST', times: 1, loseAnswer: true })
  // Slows down the next two catalogue requests, so that the wardrobe's own look after the lost
  // answer is still running when the refresh below starts.
  kit.service.faults.add({ path: '/avatar-frames', times: 2, delay: 100 })
  const buying = frames.buy(find('ocean_soda'))
  const looks = () => kit.service.seen.filter(({ method, path }) => method === 'GET' && path === '/avatar-frames')
  // The first look is from `visitFrames`, the second from the purchase that checks whether it went
  // through.
  await vi.waitFor(() => expect(looks()).toHaveLength(2))
  await Promise.all([frames.catalogue.refresh(), buying])
  expect([find('ocean_soda').equipped, told()]).toEqual([true, '头像框已收入衣橱，已佩戴 海盐汽水'])
})

test('a purchase that is refused because of a new price loads that price', async () => {
  const { frames, find } = await visitFrames()
  const { priceEnergy } = find('ocean_soda')
  const { value: now } = frames.catalogue.state.get()
  // Makes the local prices outdated: 120 becomes 1, while 0 stays 0, so free frames remain free.
  const items = now?.items.map((item) => ({ ...item, priceEnergy: item.priceEnergy && 1 })) ?? []
  if (now) frames.catalogue.set({ ...now, items })
  await frames.buy(find('ocean_soda'))
  // After the refusal the frame has its real price again, and nothing was paid.
  expect([find('ocean_soda').priceEnergy, told(), spent()]).toEqual([priceEnergy, '价格已变化，请刷新后重试', []])
})
