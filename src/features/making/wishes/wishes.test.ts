/*
 * Tests the board, the composer and the readers of wishes against the test service. Most of the
 * cases concern lost answers: the service has carried out a request, but the app doesn't learn of
 * it and must find out by reading the list. A lost answer together with a refused GET leaves the
 * outcome unknown, and the tests then check that the next attempt neither undoes nor repeats
 * anything.
 */
import { expect, test } from 'vitest'
import { waitUntil } from '@/core/fastClock'
import { runTestService } from '@/core/testKit'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { toastSlot } from '@/ui/feedback/slots'
import { findWishFault, formatWishTime, readFeatureWish } from './wish'
import { createWishBoard } from './wishBoard'
import { wishComposer } from './wishComposer'

const kit = runTestService()
/**
 * Matches by the start of the path, so requests to support or delete a single wish are included.
 */
const requests = (method: string) =>
  kit.service.seen.filter((seen) => seen.method === method && seen.path.startsWith('/feature-wishes'))

test("only wishes of the chosen category are shown, and none if they can't be loaded", async () => {
  const board = createWishBoard()
  // Not awaited, so the choices below are made while this load is still running.
  void board.refresh()
  board.chooseSort('POPULAR')
  board.chooseCategory('聊天玩法')
  // Choosing the same category again must do nothing.
  board.chooseCategory('聊天玩法')
  await waitUntil(board.state, ({ loading }) => !loading)
  const counts = board.state.get().items.map(({ supportCount }) => supportCount)
  expect(counts).toEqual(counts.toSorted((one, other) => other - one))
  expect(board.state.get().items.every(({ category }) => category === '聊天玩法')).toBe(true)
  // One request each for the first load, the new sort and the new category. The repeated choice
  // adds no fourth.
  expect(requests('GET').map(({ query }) => query.category)).toEqual([undefined, undefined, '聊天玩法'])

  // The list is emptied before the load, so after this failure no wishes of the previous category
  // may be left.
  kit.service.faults.add({ path: '/feature-wishes', times: 1, refuse: { code: 500, status: 503 } })
  board.chooseCategory(undefined)
  await waitUntil(board.state, ({ loading }) => !loading)
  expect(board.state.get()).toMatchObject({ items: [], error: expect.anything() })
})

test('two taps support a wish once, and supporting and deleting a wish succeed if the answers get lost', async () => {
  const board = createWishBoard()
  await board.refresh()
  const [wish] = board.state.get().items
  if (!wish) throw new Error('no wish')
  kit.service.faults.add({ path: `/feature-wishes/${wish.id}/support`, times: 1, loseAnswer: true })
  // The first call marks the wish as busy before it waits for anything, so the second returns at
  // once.
  await Promise.all([board.support(wish), board.support(wish)])
  // A repeated request would have taken the support back, leaving the old count.
  expect(board.state.get().items[0]).toMatchObject({ isSupported: true, supportCount: wish.supportCount + 1 })
  expect(requests('POST')).toHaveLength(1)

  const own = board.state.get().items.find(({ isOwn }) => isOwn)
  if (!own) throw new Error('no own wish')
  // The deletion has happened at the service, so the lost answer must still end in the success
  // toast.
  kit.service.faults.add({ path: `/feature-wishes/${own.id}`, times: 1, loseAnswer: true })
  await board.remove(own)
  expect([board.state.get().items.includes(own), toastSlot.get()?.text]).toEqual([false, '愿望已从展板移除'])
})

test('after a lost answer, support for a wish is found in any category, and the next tap keeps it', async () => {
  const board = createWishBoard()
  await board.refresh()
  const [wish, other] = board.state.get().items.filter(({ isSupported, isOwn }) => !isSupported && !isOwn)
  if (!wish || !other) throw new Error('no wishes')
  // Kept for comparing identity: the same object later means that no new toast was shown.
  const told = toastSlot.get()
  kit.service.faults.add({ path: `/feature-wishes/${wish.id}/support`, times: 1, loseAnswer: true })
  const backing = board.support(wish)
  // Changes the list while the support is running. The board has to search with the query from the
  // time of the tap, as the new category doesn't contain the wish.
  board.chooseCategory(wish.category === '其他' ? '体验优化' : '其他')
  await backing
  expect(toastSlot.get()).toBe(told)

  board.chooseCategory(undefined)
  await waitUntil(board.state, ({ loading }) => !loading)
  kit.service.faults.add({ path: `/feature-wishes/${other.id}/support`, times: 1, loseAnswer: true })
  // Refuses the search that follows the lost answer as well. The board can't tell the outcome,
  // shows a toast and remembers the wish as doubtful.
  kit.service.faults.add({ path: '/feature-wishes', times: 1, refuse: { code: 500, status: 503 } })
  await board.support(other)
  expect(toastSlot.get()).not.toBe(told)
  // The service already has the support. This tap must discover that by looking first, since
  // another POST would remove it.
  await board.support(other)
  expect(board.state.get().items.find(({ id }) => id === other.id)?.isSupported).toBe(true)
})

test('the text of a wish is kept until the wish is published, which happens only once', async () => {
  // Trimmed, the title is one character long, which is below the minimum of two.
  wishComposer.write({ title: ' 星', content: '想看星星想看星星。' })
  expect([await wishComposer.submit(), toastSlot.get()?.text]).toEqual([false, '标题至少写2个字'])
  wishComposer.write({ title: ' 星空 ', content: '在聊天背景里看见当天真正的星空。' })
  kit.service.faults.add({ path: '/feature-wishes', method: 'POST', times: 1, refuse: { code: 400, message: '稍等' } })
  // Only a copy is trimmed for sending, so the draft keeps the spaces after a refusal.
  expect([await wishComposer.submit(), wishComposer.draft.get().title]).toEqual([false, ' 星空 '])
  // Here the search isn't disturbed. It finds the wish on the board, so submitting succeeds and
  // empties the form.
  kit.service.faults.add({ path: '/feature-wishes', method: 'POST', times: 1, loseAnswer: true })
  expect([await wishComposer.submit(), wishComposer.draft.get().title]).toEqual([true, ''])
  // it is unknown whether the wish has arrived, and the user changes it
  wishComposer.write({ title: '月亮', content: '在聊天背景里看见当天真正的月亮。' })
  kit.service.faults.add({ path: '/feature-wishes', method: 'POST', times: 1, loseAnswer: true })
  kit.service.faults.add({ path: '/feature-wishes', method: 'GET', times: 1, refuse: { code: 500 } })
  expect([await wishComposer.submit(), toastSlot.get()?.text]).toEqual([false, '没有收到结果，请检查网络'])
  // The new title contains 月亮, so this counts as the same wish being continued. The open request
  // is kept, and submitting replaces the wish that had arrived instead of adding one.
  wishComposer.write({ title: '月亮和潮汐' })
  expect(await wishComposer.submit()).toBe(true)
  const board = createWishBoard()
  await board.refresh()
  expect(board.state.get().items.flatMap(({ title }) => (/月亮|星空/.test(title) ? title : []))).toEqual([
    '月亮和潮汐',
    '星空',
  ])
})

test('a wish that was published despite a lost answer is not replaced by the next one', async () => {
  // Submits with an unknown outcome: the POST arrives without an answer, and the search for it is
  // refused.
  const lose = () => {
    kit.service.faults.add({ path: '/feature-wishes', method: 'POST', times: 1, loseAnswer: true })
    kit.service.faults.add({ path: '/feature-wishes', method: 'GET', times: 1, refuse: { code: 500 } })
    return wishComposer.submit()
  }
  wishComposer.write({ title: '北斗', content: '在聊天背景里看见北斗七星。' })
  expect(await lose()).toBe(false)
  // The draft is still identical to the wish that was sent, so the composer looks for it, finds it
  // and empties the form.
  await wishComposer.clearArrived()
  expect([wishComposer.draft.get().title, wishComposer.isSubmitting.get()]).toEqual(['', false])
  wishComposer.write({ title: '明信片', content: '给智能体寄一张明信片，等它回信。' })
  expect(await lose()).toBe(false)
  // others support the wish by now, so it isn't deleted
  const board = createWishBoard()
  await board.refresh()
  const [first] = board.state.get().items
  if (!first) throw new Error('no wish')
  // Raises the count from 0 to 1. The composer deletes an earlier version only if its count is 0.
  await board.support(first)
  // The description is unchanged, so this still continues 明信片. That wish stays on the board only
  // because of its support.
  wishComposer.write({ title: '贺卡' })
  expect(await wishComposer.submit()).toBe(true)
  await board.refresh()
  expect(
    board.state
      .get()
      .items.slice(0, 3)
      .map(({ title }) => title),
  ).toEqual(['贺卡', '明信片', '北斗'])
})

test('a wish is restored after a restart and published once, and a different wish does not replace it', async () => {
  // Signs in as another user and back, so that the draft has to come from what is stored on the
  // device. The check in between shows that the other user doesn't get to see it.
  const restart = async () => {
    await kit.signIn('13800000002')
    await unsavedTexts.ready()
    expect(wishComposer.draft.get().title).toBe('')
    await kit.signIn('13800000001')
    await unsavedTexts.ready()
  }
  const lose = () => {
    kit.service.faults.add({ path: '/feature-wishes', method: 'POST', times: 1, loseAnswer: true })
    kit.service.faults.add({ path: '/feature-wishes', method: 'GET', times: 1, refuse: { code: 500 } })
    return wishComposer.submit()
  }
  const board = createWishBoard()
  const titles = async () => {
    await board.refresh()
    // Keeps only the titles that this test creates, by their first character.
    return board.state.get().items.flatMap(({ title }) => (/^(灯|风|雨)$/.test(title[0] ?? '') ? title : []))
  }
  wishComposer.write({ title: '灯塔', content: '每天晚上都想看见灯塔亮起来。' })
  await restart()
  // Nothing has been submitted yet, so the text is restored but isn't on the board.
  expect([wishComposer.draft.get().title, await titles()]).toEqual(['灯塔', []])
  expect(await lose()).toBe(false)
  await restart()
  // The open request was stored along with the draft. Submitting after the restart finds the wish
  // that had arrived, so 灯塔 is listed once.
  expect(await wishComposer.submit()).toBe(true)
  expect([wishComposer.draft.get().title, await titles()]).toEqual(['', ['灯塔']])

  wishComposer.write({ title: '风铃', content: '开窗的时候想听见一点风铃声。' })
  expect(await lose()).toBe(false)
  // For now the old description still links the draft to 风铃.
  wishComposer.write({ title: '雨天' })
  // Now neither text contains the old one, so the composer forgets the open request, and 风铃
  // remains beside the new wish.
  wishComposer.write({ content: '下雨的时候想听见一点雨的声音。' })
  expect(await wishComposer.submit()).toBe(true)
  expect(await titles()).toEqual(['雨天', '风铃', '灯塔'])
})

test('a wish needs ten characters, is read with defaults, and shows its age', () => {
  const draft = { category: '其他' as const, title: '🌧️🌧️', content: '只有九个字不够的' }
  // The second text has exactly ten characters, the fewest allowed.
  expect([findWishFault(draft), findWishFault({ ...draft, content: '十个字就够了对吧好的' })]).toEqual([
    '再多说一点，至少需要10个字',
    undefined,
  ])
  // The blank name makes this a deleted user, so the id 5 is dropped. A count that isn't a number
  // becomes 0.
  expect(
    readFeatureWish({ id: 1, userName: ' ', userId: 5, mine: 1, supported: 'true', supportCount: 'x' }),
  ).toMatchObject({
    userName: '已注销用户',
    userId: '',
    category: '其他',
    isOwn: true,
    isSupported: true,
    supportCount: 0,
  })
  // Months count from 0, so this is noon on March 14.
  const now = new Date(2026, 2, 14, 12)
  const ago = (minutes: number) => formatWishTime(new Date(now.getTime() - minutes * 60_000), now)
  // A time 5 minutes ahead also reads as 刚刚. One hour short of 7 days still gives 6天前, and the
  // full 7 days switch to the date.
  expect([formatWishTime(undefined), ago(-5), ago(0.5), ago(61), ago(7 * 1440 - 60), ago(7 * 1440)]).toEqual([
    '刚刚',
    '刚刚',
    '刚刚',
    '1小时前',
    '6天前',
    '3月7日',
  ])
})
