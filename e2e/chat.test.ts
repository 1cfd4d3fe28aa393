/*
 * Tests a chat in the browser against a running service that the tests can also steer. They enter
 * the chat through a pushed notice, act on the page, and then look at the screen, the purse or the
 * requests that the service has seen. Faults added to the service make a request fail or last long
 * enough for a reload to fall into it. Where the timing of a finger matters, touches are sent at
 * fixed points of the screen.
 */
import type { Page } from 'playwright'
import { expect } from 'vitest'
import type { RunningService } from '#service/server'
import { openApp, test } from './kit'

const AGENT = '10001'

/** Opens a chat from a notice. With several tabs, all of them must be ready to receive it. */
async function openFromNotice({ page, service }: { page: Page; service: RunningService }, tabs = 1) {
  const notice = { type: 'chat_message', model_id: AGENT, sender_name: '沈砚', content: '灯还亮着。' }
  // Each attempt pushes the notice again until enough connections have received it. With two tabs,
  // a result of 1 means that one of them isn't connected yet.
  await expect.poll(() => service.push('20001', notice)).toBeGreaterThanOrEqual(tabs)
  await page.getByRole('button', { name: '灯还亮着。' }).click()
}

async function send(page: Page, text: string) {
  await page.getByTestId('chat-input').fill(text)
  await page.getByTestId('send_btn').click()
}

/** Two taps that are 350 ms apart. The browser is told their times, because they come late on a busy machine. */
async function tapTwice(page: Page, x: number, y: number) {
  const devtools = await page.context().newCDPSession(page)
  const start = Date.now() / 1000
  // These times are in seconds, the wait below is in milliseconds. The real wait gives the page
  // time to change under the finger, so the second tap hits whatever is at the same point by then.
  for (const timestamp of [start, start + 0.35]) {
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }], timestamp })
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp })
    await page.waitForTimeout(350)
  }
}

test('the user leaves a chat during a reply, and finds the pending reply and the unsent text on return', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  await openFromNotice({ page, service })
  // A locator is looked up anew at each use, so this is the newest message at that moment and not
  // the one that is there now.
  const newest = page.getByTestId('chat-message').last()

  // the message is only sent when the chat's settings have loaded
  await send(page, '今天有点累')
  await expect.poll(() => page.getByTestId('chat-input').inputValue()).toBe('')
  await page.getByText('今天有点累').waitFor()
  // The sent text has only 5 characters, so more than 10 show that the newest message is already
  // the reply.
  await expect.poll(async () => (await newest.innerText()).length).toBeGreaterThan(10)
  // Waits for the end of the first reply, so that the second message isn't sent into it.
  await page.locator('[role=log][aria-busy=false]').waitFor()

  // the unfinished text is kept, and so is the reply that the user didn't wait for
  await send(page, '#慢 你还在吗')
  await page.getByTestId('chat-input').fill('其实我')
  await page.goBack()
  await page.waitForURL('**/home')
  // One request for each message shows that the slow one had reached the service before the user
  // came back.
  expect(service.seen.filter(({ path }) => path === '/ai/Chat/stream')).toHaveLength(2)
  await openFromNotice({ page, service })
  await page.getByTestId('reply-pending').waitFor()
  expect(await page.getByTestId('chat-input').inputValue()).toBe('其实我')
})

test('a chat that fails to load shows the error, and can be loaded again', async ({ page, service }) => {
  // Adding a fault returns the function that removes it. Until that is called, loading the list is
  // refused.
  const repair = service.faults.add({ path: '/message/getMessageList', refuse: { code: 500, message: '服务开小差了' } })
  await openApp({ page, service }, { location: '/home' })
  await openFromNotice({ page, service })
  await page.getByText('服务开小差了').waitFor()
  repair()
  await page.getByText('重新加载').click()
  await page.getByTestId('chat-message').last().waitFor()
})

test('an open chat shows a message that the agent sent while the connection was lost', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/home' })
  await openFromNotice({ page, service })
  // The chat must have loaded before the connection is lost, or the first loading could already
  // bring the new message.
  await page.getByTestId('chat-message').last().waitFor()
  service.dropSockets()
  const { messages } = service.state.chatOf('20001', AGENT)
  // Put straight into the state without a notice, so the page has to fetch it by itself.
  messages.push({ id: service.state.nextId(), from: 'agent', text: '雨停了。', createdAt: service.now() })
  await page.getByText('雨停了。').waitFor()
})

test('unsent texts from two tabs of the same chat are both kept', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/home' })
  const other = await page.context().newPage()
  await other.goto('/home')
  for (const [tab, text] of [
    [page, '这边写了一半'],
    [other, '那边也写了一半'],
  ] as const) {
    // The notice must reach both tabs, but only the given one taps it, so each opens the same chat
    // separately.
    await openFromNotice({ page: tab, service }, 2)
    await tab.getByTestId('chat-input').fill(text)
  }
  // The first tab leaves the chat before the other is closed. Its text is expected first, and the
  // other's on a line below.
  await page.goBack()
  await page.waitForURL('**/home')
  await other.close()
  await openFromNotice({ page, service })
  await expect.poll(() => page.getByTestId('chat-input').inputValue()).toBe('这边写了一半\n那边也写了一半')
})

test('the user runs a command, inserts a suggestion, sends a gift and changes the chat settings', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  await openFromNotice({ page, service })
  const purse = service.state.people.get('20001')?.purse
  const before = purse?.energy ?? 0

  await page.getByTestId('command-chip-10001-1-0').click()
  await page.getByTestId('command-run').click()
  await page.getByTestId('command-result').click()
  await page.getByText('指令内容不计入对话记忆').waitFor()
  await page.goBack()

  await page.getByLabel('灵感').click()
  await page.getByTestId('inspiration-generate').click()
  const idea = page.getByTestId('inspiration-item').first()
  // The words are in the second span of a suggestion. They are read before the tap, to be compared
  // with the input afterwards.
  const words = await idea.locator('span').nth(1).innerText()
  await idea.click()
  expect(await page.getByTestId('chat-input').inputValue()).toBe(words)
  // The command costs 2, as the test with the reload shows too, which leaves 1 for the
  // suggestions.
  expect(before - (purse?.energy ?? 0)).toBe(3)

  // The inserted suggestion has to go, because the tools can't be opened while there is text in
  // the input.
  await page.getByTestId('chat-input').fill('')
  await page.getByTestId('plus_btn').click()
  await page.getByText('送礼物').click()
  await page.getByText('送出礼物').click()
  await page.getByText('送给 沈砚 一个心跳糖果').last().waitFor()

  await page.getByLabel('聊天设置').click()
  await page.getByTestId('chat-hide-model').click()
  const models = page.getByTestId('chat-model-list')
  await models.scrollIntoViewIfNeeded()
  const placeOf = async () => (await models.boundingBox())?.y ?? 0
  // The comparison with -1 digits below allows a shift of less than 5 pixels: from 412 to 415
  // passes, to 420 fails.
  const place = await placeOf()
  await models.getByText('远航').click()
  await page.getByTestId('chat-context-usage-billing').waitFor()
  // choosing a model adds text above, which must not move another model under the next tap
  expect(await placeOf()).toBeCloseTo(place, -1)
  await page.getByTestId('chat-long-memory').click()
  await page.getByTestId('long-memory-confirm').click()
  await page.getByTestId('chat-long-memory-limit-rounds').click()
  await page.getByText('每条预计约').waitFor()
  await page.goBack()
  await page.getByTestId('chat-token-cost-hint').waitFor()
  // The model was hidden in the settings above, so its chip must be gone from the chat.
  expect(await page.getByTestId('model-chip').count()).toBe(0)
})

test('a command that is running during a reload still shows its result, and is paid for once', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  await openFromNotice({ page, service })
  const purse = service.state.people.get('20001')?.purse
  const before = purse?.energy ?? 0
  const path = '/agent/commands/execute'
  // Only the first request is delayed. One that the page sends after the reload is answered
  // without this delay.
  service.faults.add({ path, times: 1, delay: 5000 })
  await page.getByTestId('command-chip-10001-1-0').click()
  await page.getByTestId('command-run').click()
  // Reloading before the request has arrived would test nothing, because no command would be
  // running yet.
  await expect.poll(() => service.seen.some((request) => request.path === path)).toBe(true)
  await page.reload()
  await page.getByTestId('command-result').waitFor()
  // A single run costs 2, so a command that was paid for again after the reload would make this 4.
  expect(before - (purse?.energy ?? 0)).toBe(2)
})

test('the chosen chat model is kept after a reload', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/home' })
  await openFromNotice({ page, service })
  await page.getByTestId('model-chip').tap()
  await page.getByText('萤火', { exact: true }).tap()
  const chosen = page.getByRole('button', { name: '聊天模型：萤火' })
  await chosen.waitFor()
  await page.reload()
  await chosen.waitFor()
})

test('a slow double tap on "送礼物" sends none, and the chosen gift stays while a notice is read', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  await openFromNotice({ page, service })
  await page.getByTestId('plus_btn').tap()
  const gifts = page.getByText('送礼物')
  // the panel slides in first
  await gifts.tap({ trial: true })
  // Measured only now that the panel rests, because the taps go to a fixed point and don't follow
  // the element.
  const { x = 0, y = 0 } = (await gifts.boundingBox()) ?? {}
  await tapTwice(page, x + 10, y + 5)
  await page.getByText('挑一份能表达心意的礼物').waitFor()
  // Gives a gift sent by mistake time to reach the service before the requests are checked.
  await page.waitForTimeout(500)
  expect(service.seen.filter(({ path }) => path === '/ai/gifts/send/coin')).toEqual([])

  await page.getByText('月光花束').tap()
  service.push('20001', { type: 'system_notice', title: '系统通知', content: '今晚有烟火' })
  await page.getByRole('button', { name: '今晚有烟火' }).tap()
  await page.waitForURL('**/systemMessage')
  // the chat below only rests when the new page has arrived
  await page.waitForTimeout(800)
  await page.goBack()
  await page.waitForTimeout(800)
  // The price on the button belongs to the chosen gift, so it shows that the choice has outlasted
  // the other page.
  expect(await page.getByTestId('gift-send').innerText()).toContain('99 铜币')
})

test('a slow double tap on a suggestion chooses it without sending it, and one on "更多" only opens the tools', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/home' })
  await openFromNotice({ page, service })
  await page.getByLabel('灵感').tap()
  await page.getByTestId('inspiration-generate').tap()
  const idea = page.getByTestId('inspiration-item').last()
  const words = await idea.locator('span').nth(1).innerText()
  await idea.tap({ trial: true })
  const { x = 0, y = 0, width = 0, height = 0 } = (await idea.boundingBox()) ?? {}
  // the button that sends comes to the place of the arrow
  await tapTwice(page, x + width - 20, y + height / 2)
  // Sending would have emptied the input, so the unchanged words show that the second tap sent
  // nothing.
  expect(await page.getByTestId('chat-input').inputValue()).toBe(words)

  await page.getByTestId('chat-input').fill('')
  // Fails at once if the button has no box, so the coordinates below can't come from a missing
  // one.
  const more = (await page.getByTestId('plus_btn').boundingBox()) ?? expect.unreachable()
  await tapTwice(page, more.x + more.width / 2, more.y + more.height / 2)
  await page.getByText('送礼物').waitFor()
  expect(new URL(page.url()).pathname).toBe('/chat')
})
