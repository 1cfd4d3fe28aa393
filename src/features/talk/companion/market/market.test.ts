/*
 * Tests the market, the publishing form and the parsing of commands against a test service that
 * keeps people, purses and requests. Many tests add a fault first, such as a delay, a refusal or a
 * lost answer, and then check that nothing is paid or published twice. Where a fault must hit a
 * certain moment, the test polls the state or the seen requests before it goes on.
 */
import { expect, test } from 'vitest'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { snackSlot } from '@/ui/feedback/slots'
import { fetchMarketPage } from './api'
import { authorShare, createCommandForm, describePrice, readPrice } from './commandForm'
import { createCommandMarket } from './commandMarket'
import { buildImportDraft, type MarketCommand, parseMarketCommand, truncateToUnits } from './marketCommand'

const app = runTestService()
const yes = async () => true

/**
 * Both confirmations agree at once but still asynchronously, so the checks after them in the
 * market are exercised, too.
 */
const openMarket = (freeSlots = 3) => createCommandMarket({ freeSlots, confirmImport: yes, confirmUnlist: yes })
const energy = () => app.service.state.people.get('20001')?.purse.energy ?? 0
const asked = () => app.service.seen.filter(({ path }) => path.startsWith('/agent-command'))

/**
 * Throws if the command is not there, so a change in the test data shows up here and not as a
 * confusing failure later.
 */
async function findPriced(market: ReturnType<typeof openMarket>): Promise<MarketCommand> {
  await market.list.refresh()
  const found = market.list.state.get().items.find(({ price }) => price === 3)
  if (!found) throw new Error('nothing costs three')
  return found
}

test('reads commands with the field names of all versions of the service', () => {
  const read = (object: object) => parseMarketCommand(object)
  expect(read({})).toMatchObject({ review: 'approved', listed: true, owned: false, price: 0, displayRules: [] })
  // A null field counts as absent, so `review_status` and `author_id` are used instead. The text
  // '0' is read as a number and means not listed.
  expect(
    read({ reviewStatus: null, review_status: 2, status: '0', owned: 1, authorId: null, author_id: 77 }),
  ).toMatchObject({ review: 'rejected', listed: false, owned: true, authorId: '77' })
  // A value that is present but not a whole number becomes 0, not the fallback: 'x' gives review
  // 0, which is "waiting", and 5.5 gives a price of 0. For `owned`, only `true` and 1 count, so
  // the text 'true' doesn't.
  expect(read({ reviewStatus: 'x', price: 5.5, owned: 'true' })).toMatchObject({
    review: 'waiting',
    price: 0,
    owned: false,
  })
  const rule = { findRegex: 'a' }
  expect(read({ display_regex: JSON.stringify([rule]) }).displayRules).toEqual(
    read({ displayRegex: [rule] }).displayRules,
  )
  // The text is broken JSON. The rules are then empty, and the command itself is still read.
  expect(read({ display_regex: '[{' }).displayRules).toEqual([])
})

test('imported texts are cut to the allowed length without splitting an emoji', () => {
  expect(truncateToUnits('  查看内心  ', 10)).toBe('查看内心')
  // Nine characters and an emoji of two units make 11. A cut at 10 would halve the emoji, so it is
  // dropped and 9 units remain.
  expect(truncateToUnits(`${'一'.repeat(9)}🌙`, 10)).toBe('一'.repeat(9))
  // Here the emoji takes units 9 and 10, so it fits exactly and just the last character goes.
  expect(truncateToUnits(`${'一'.repeat(8)}🌙二`, 10)).toBe(`${'一'.repeat(8)}🌙`)
  // The name has 11 units and loses one. The description only loses its outer spaces, which
  // doesn't count as a cut.
  const draft = buildImportDraft(parseMarketCommand({ commandName: '一'.repeat(11), commandDesc: ' 说明 ' }))
  expect(draft).toMatchObject({ nameWasCut: true, descWasCut: false })
})

test('changing the tab or the keyword reloads the list, and late results of the old tab are ignored', async () => {
  const market = openMarket()
  // The delay makes the answer for the first tab arrive after the tab was changed.
  app.service.faults.add({ path: '/agent-command/market', times: 1, delay: 200 })
  const first = market.list.refresh()
  market.choose({ tab: 'owned' })
  await first
  await expect.poll(() => market.list.state.get().loading).toBe(false)
  expect(market.list.state.get().items).toEqual([])
  market.choose({ tab: 'square', keyword: '未寄出' })
  // Follows at once, while the load for the previous keyword is still running. The items must
  // match this later keyword.
  market.choose({ keyword: '信' })
  await expect.poll(() => market.list.state.get().items.map(({ title }) => title)).toEqual(['让 TA 写一封不会寄出的信'])
  expect(asked().at(-1)?.query).toMatchObject({ keyword: '信', page: '1', sort: 'new' })
})

test('two taps on a command with a price pay once', async () => {
  const market = openMarket()
  const command = await findPriced(market)
  const before = energy()
  // Both calls pass the first lock check, because each then waits for its confirmation. The first
  // to continue sets `busyId`, and the other one returns undefined.
  const results = await Promise.all([market.acquire(command), market.acquire(command)])
  expect(results.filter(Boolean)).toHaveLength(1)
  expect(results.find(Boolean)?.commandPrompt).toContain('不会寄出的信')
  expect(before - energy()).toBe(3)
})

test('after a lost answer, the next try gets the command without paying again', async () => {
  const market = openMarket()
  const command = await findPriced(market)
  const before = energy()
  // The service carries out the purchase but its answer gets lost. The energy is compared after
  // the second try, so the 3 units cover both.
  app.service.faults.add({ path: '/agent-command/market/*', times: 1, loseAnswer: true })
  expect(await market.acquire(command)).toBeUndefined()
  expect(market.state.get().notice?.text).toContain('可能已经获取成功')
  expect(await market.acquire(command)).toBeDefined()
  expect(before - energy()).toBe(3)
})

test('a command that is bought while the sheet closes is announced and listed under "已获取"', async () => {
  snackSlot.clear()
  const market = openMarket()
  const acquiring = market.acquire(await findPriced(market))
  // `busyId` is set after the confirmation. Closing earlier would end the call before anything is
  // bought.
  await expect.poll(() => market.state.get().busyId).not.toBe('')
  market.close()
  expect(await acquiring).toBeUndefined()
  expect(snackSlot.get()?.text).toContain('已获取')
  const later = openMarket()
  later.choose({ tab: 'owned' })
  await expect.poll(() => later.list.state.get().items.length).toBe(1)
})

test('no command can be imported into an agent without a free slot', async () => {
  const market = openMarket(0)
  await market.acquire(await findPriced(market))
  expect(market.state.get().notice).toEqual({ text: '这个智能体已经有 8 条指令了，先删掉一条再导入', isSuccess: false })
})

test('a command can be published, taken down and listed again', async () => {
  const form = createCommandForm()
  // The form itself rejects 11, since it is above the maximum of 10.
  form.change({ title: '标题', price: '11' })
  expect([await form.submit(), form.state.get().errorText]).toEqual([false, '价格最多 10 能量'])
  // An empty price reads as 0, which is allowed, so the form goes on to publish and fails because
  // of the missing name and prompt.
  form.change({ price: '' })
  expect([await form.submit(), form.state.get().errorText]).toEqual([false, '请填写指令名和指令内容'])
  form.close()
  const again = createCommandForm()
  // The title was kept when the first form was closed without success, and a new form for the same
  // place reads it.
  expect(again.state.get().fields.title).toBe('标题')
  again.change({ commandName: '按钮', commandPrompt: '写一句话' })
  expect(await again.submit()).toBe(true)
  expect(createCommandForm().state.get().fields.title).toBe('')

  const market = openMarket()
  market.choose({ tab: 'mine' })
  await expect.poll(() => market.list.state.get().items.length).toBe(1)
  // Reads the list anew on each call, because toggling replaces the entry with a changed copy.
  const mine = () => market.list.state.get().items[0] as MarketCommand
  expect([mine().review, market.isOwn(mine())]).toEqual(['waiting', true])
  await market.toggleListing(mine())
  expect([mine().listed, market.state.get().notice]).toEqual([false, { text: '已下架', isSuccess: true }])
  await market.toggleListing(mine())
  expect(market.state.get().notice?.text).toBe('已上架，审核通过后会出现在广场里')
})

test("submitting a command again after a lost answer doesn't publish a second one", async () => {
  const form = createCommandForm()
  form.change({ title: '标题', commandName: '按钮', commandPrompt: ' 写一句话 ' })
  app.service.faults.add({ path: '/agent-command/market', times: 1, loseAnswer: true })
  // After the lost answer, the form looks for the command among the user's own. Refusing that
  // lookup once makes the first submission fail, and the second one can then find it. The spaces
  // around the prompt test that the lookup compares trimmed text.
  app.service.faults.add({ path: '/agent-command/market/mine', times: 1, refuse: { code: 500, message: '' } })
  expect([await form.submit(), await form.submit()]).toEqual([false, true])
  const titles = async () =>
    (await fetchMarketPage(0, { tab: 'mine', sort: 'new', keyword: '' })).items.map(({ title }) => title)
  expect(await titles()).toEqual(['标题'])

  // text that is changed after a lost answer changes the same command, also after a restart
  const lost = createCommandForm()
  lost.change({ title: '另一条', commandName: '按钮', commandPrompt: '写两句话' })
  app.service.faults.add({ path: '/agent-command/market', times: 1, loseAnswer: true })
  app.service.faults.add({ path: '/agent-command/market/mine', times: 1, refuse: { code: 500, message: '' } })
  expect(await lost.submit()).toBe(false)
  lost.change({ title: '另一条，改过' })
  lost.close()
  // Signing in again stands for the restart. The open request must then come from the kept text,
  // where it was stored along with the fields.
  await session.clearSession()
  await app.signIn('13800000001')
  await unsavedTexts.ready()
  const again = createCommandForm()
  // The command was already published under the old title, so it is updated. Two titles and not
  // three prove that no other one was made.
  expect([await again.submit(), await titles()]).toEqual([true, ['另一条，改过', '标题']])
})

test('the form is emptied after publishing, even if the answer was lost or the sheet was closed', async () => {
  for (const isLost of [true, false]) {
    const form = createCommandForm()
    form.change({ title: '标题', commandName: '按钮', commandPrompt: '写一句话' })
    app.service.faults.add({
      path: '/agent-command/market',
      times: 1,
      ...(isLost ? { loseAnswer: true } : { delay: 200 }),
    })
    if (isLost) app.service.faults.add({ path: '/agent-command/market/mine', times: 1, refuse: { code: 500 } })
    const sending = form.submit()
    if (isLost) await sending
    else await expect.poll(() => app.service.seen.at(-1)?.method).toBe('POST')
    form.close()
    const next = createCommandForm()
    // The kept text equals the open request, so the new form locks itself until it is known
    // whether the command arrived.
    expect(next.state.get()).toMatchObject({ fields: { title: '标题' }, submitting: true })
    await expect.poll(() => next.state.get()).toMatchObject({ fields: { title: '' }, submitting: false })
    expect(createCommandForm().state.get().fields.title).toBe('')
  }
})

test('the price shows how much energy the author gets', () => {
  // The platform's 40% is rounded down: of 3 it is 1.2, so it takes 1 and the author gets 2. Of 1
  // it is 0.4, so the author keeps all.
  expect([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 0].map(authorShare)).toEqual([1, 2, 2, 3, 3, 4, 5, 5, 6, 6, 0])
  expect(describePrice(3)).toBe('每被获取一次，平台抽 40%，你得到 2 能量。')
  expect(describePrice(readPrice('1.5'))).toBe('价格要填整数')
})
