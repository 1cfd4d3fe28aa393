/*
 * Browser tests of the messenger that read the service's state directly, beside what the page
 * shows. They follow messages through replies, refusals, edits and a lost connection, and check
 * that the user's words are neither lost nor sent twice. Where an answer may come quickly, the
 * test starts to listen before it acts. Faults are set up either with a command in the message or
 * with a rule added to the service.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test('in the messenger, the user gets replies, and finds refused and unsent messages in the input', async ({
  page,
  service,
}) => {
  const [friend] = service.state.phone.friendsOf('20001')
  const location = `/dezIVChat?model_id=${friend?.agent.id}`
  await openApp({ page, service }, { location })
  await page.getByText('姜茶在炉子上').waitFor()
  const input = page.getByTestId('micro-chat-input')
  await input.fill('#手误 我到巷口了')
  await page.getByTestId('send').click()
  // This is read once, without polling, so the field must already be empty when the click is over,
  // before any reply is awaited.
  expect(await input.inputValue()).toBe('')
  // The three waits follow the course of the slip: the wrong words appear, they are withdrawn, and
  // the corrected words arrive.
  await page.getByText('我再想你。').waitFor()
  await page.getByText('沈砚撤回了一条消息').waitFor()
  await page.getByText('我在想你。').waitFor()

  // refused messages come back to the input, before the text that is there
  await input.fill('#拒绝 500')
  await page.getByTestId('send').click()
  await expect.poll(() => input.inputValue()).toBe('#拒绝 500')
  await input.fill('今晚')
  // Both steps load the page anew, so the text can't come from the memory of the old page. It must
  // have been stored as a draft.
  await page.goto('/home')
  await page.goto(location)
  await expect.poll(() => input.inputValue()).toBe('今晚')
})

test('a friend answers a poke, a sticker and coins, and the user selects messages to share in the comments', async ({
  page,
  service,
}) => {
  const [friend] = service.state.phone.friendsOf('20001')
  /** Waits for the friend's next message. */
  const hearAnswer = async () => {
    // The length is taken as soon as the function is called, before its first await. Call it
    // before the action, or a fast answer would count as an old message and the poll would wait
    // for another one.
    const before = friend?.messages.length ?? 0
    // Skips what was there before, the user's own messages, and messages of the friend that have
    // no text to look for.
    const findAnswer = () => friend?.messages.slice(before).find(({ from, text }) => from === friend.agent.id && text)
    await expect.poll(findAnswer).toBeDefined()
    const words = page.getByText(findAnswer()?.text ?? '', { exact: true })
    await words.waitFor()
    return words
  }
  await openApp({ page, service }, { location: `/dezIVChat?model_id=${friend?.agent.id}` })
  // Not awaited yet: listening has to begin before the poke. The same holds for the sticker and
  // the coins below.
  const poked = hearAnswer()
  await page.getByLabel('沈砚的资料').first().dblclick()
  await poked
  await page.getByLabel('表情包').click()
  await page.getByLabel('猫猫日常').click()
  const cheered = hearAnswer()
  await page.getByTestId('sticker-panel').getByLabel('加油', { exact: true }).click()
  await cheered
  await page.getByLabel('更多功能').click()
  await page.getByRole('button', { name: '转账', exact: true }).click()
  await page.getByTestId('transfer-amount').fill('6')
  const paid = hearAnswer()
  await page.getByRole('button', { name: '确认转账' }).click()
  await (await paid).click({ button: 'right' })
  await page.getByRole('button', { name: '多选分享' }).click()
  // The promise was settled long ago, so awaiting it again just returns the locator of the first
  // answer. With the answer to the coins, where the selection began, that makes two.
  await (await poked).click()
  await page.getByText('已选择 2 条').waitFor()
  await page.getByRole('button', { name: '分享到评论区' }).click()
  await page.getByText('已选择 2 条聊天记录').waitFor()
  // it is stored after a moment
  await page.waitForTimeout(1000)
  await page.reload()
  await page.getByText('已选择 2 条聊天记录').waitFor()
})

test('an edited message that the service refuses keeps its new text for the next try', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/dezIVChat?model_id=10001' })
  const edit = async () => {
    await page.getByText('下班了，今天好晚。').click({ button: 'right' })
    await page.getByRole('button', { name: '修改' }).click()
  }
  await edit()
  // One refusal only, so the first save fails and the second, at the end of the test, gets
  // through.
  service.faults.add({
    path: '/deziv/chat/messages/*',
    method: 'PUT',
    times: 1,
    refuse: { code: 500, message: '稍后再来' },
  })
  await page.getByTestId('sim-qq-message-edit-field').fill('下班了，去看你')
  await page.getByTestId('sim-qq-message-edit-save').click()
  await page.getByText('稍后再来').waitFor()
  await page.goBack()
  // The old editor must be gone before it is opened again, or the check below could read the field
  // that was never closed.
  await page.getByTestId('sim-qq-message-edit-field').waitFor({ state: 'detached' })
  // Finds the message by its old text, which the chat must still show after the refusal. Only the
  // editor holds the new words.
  await edit()
  expect(await page.getByTestId('sim-qq-message-edit-field').inputValue()).toBe('下班了，去看你')
  await page.getByTestId('sim-qq-message-edit-save').click()
  await page.getByText('已修改').waitFor()
})

test('messages written offline are sent in order at the next start, even if another page is open', async ({
  page,
  service,
}) => {
  const [friend] = service.state.phone.friendsOf('20001')
  await openApp({ page, service }, { location: `/dezIVChat?model_id=${friend?.agent.id}` })
  await page.getByText('姜茶在炉子上').waitFor()
  const context = page.context()
  await context.setOffline(true)
  for (const text of ['我到巷口了', '灯还亮着吗']) {
    await page.getByTestId('micro-chat-input').fill(text)
    await page.getByTestId('send').click()
  }
  await expect.poll(() => page.getByText('等待网络，恢复后自动发送').count()).toBe(2)
  // Closed while still offline, so this page can't send anything. The messages have to survive in
  // storage and be sent by the page that opens at /home.
  await page.close()
  await context.setOffline(false)
  const next = await context.newPage()
  await next.goto('/home')
  const said = () => friend?.messages.filter(({ from }) => from === '20001').map(({ text }) => text)
  // Reads the service's messages, where the last two must have the order of writing. The next line
  // then makes sure that the first wasn't sent a second time.
  await expect.poll(() => said()?.slice(-2), { timeout: 15_000 }).toEqual(['我到巷口了', '灯还亮着吗'])
  expect(said()?.filter((text) => text === '我到巷口了')).toHaveLength(1)
})
