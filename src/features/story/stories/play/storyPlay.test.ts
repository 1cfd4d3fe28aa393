/*
 * Plays stories through createStoryPlay against the test service and compares what the page shows
 * with the saves the service holds and the energy it has booked. `open` creates a save if it gets
 * no id, opens a page for it, skips the opening and waits until the play is free; `say` then types
 * a line and sends it. Faults added to the service cut, refuse, delay or lose its answers, and
 * `moveOnUntil` moves the clock on until the play has reacted. Pages, stage mocks and device prefs
 * are shared by the tests, so the hook after each test cleans them up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { tellAppState } from '@/core/appLife'
import { breakConnection, moveOnUntil, runFastClock, waitUntil } from '@/core/fastClock'
import { prompts } from '@/core/prompts'
import { router } from '@/core/router'
import { createPageLife, type PageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import { devicePrefs } from '@/platform/prefs'
import { chatModels } from '@/shared/models'
import { bannerSlot, toastSlot } from '@/ui/feedback/slots'
import { fetchEndings } from '../storyPage/api'
import { isBusy, type StoryStage } from './playStore'
import { createStoryPlay, type StoryPlay } from './storyPlay'

runFastClock()
const app = runTestService()

/**
 * Holds the pages that `openPage` makes, so that the hook below can end them. Tests also end them
 * halfway to play a user who leaves; such a page stays in the set and is ended a second time by
 * the hook.
 */
const pages = new Set<PageLife>()
/**
 * The default answers are: the user agrees to confirmations, wants no new game after a settlement,
 * and changes nothing in the list of saves.
 */
const stage = {
  confirm: vi.fn(async () => true),
  showEnding: vi.fn<StoryStage['showEnding']>(),
  showSettlement: vi.fn(async () => false),
  openSaves: vi.fn(async () => ({ isChanged: false, isOpenGone: false })),
}
beforeEach(() => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
})
afterEach(async () => {
  for (const page of pages) page.end()
  pages.clear()
  // This forgets the recorded calls but keeps the default answers of `stage`. Spies stay in place
  // too, so a test that wants the real function back has to restore it itself.
  vi.clearAllMocks()
  for (const key of await devicePrefs.keys()) await devicePrefs.remove(key)
})

/**
 * Sends a request past the play, to prepare a save or to change one as another device would. The
 * result is the id of the conversation, or an empty text if the answer has none.
 */
const post = async (path: string, body: object) => {
  const { apiPost } = await import('@/core/api')
  const { data } = await apiPost<{ conversation_id: string }>(path, { body })
  return data?.conversation_id ?? ''
}
const newSave = (storyId = '50001') => post(`/story/${storyId}/conversations`, { new_save: true })
/**
 * Takes the first card of the kind GAME that the service knows; the result is the id of a new save
 * of it.
 */
const newGame = () => {
  const card = [...app.service.state.agents.values()].find(({ kind }) => kind === 'GAME')
  return post(`/agent-card/${card?.id}/play`, { new_save: true })
}

/** Whether another page lies above the story. */
let isCovered = false

/**
 * Returns without waiting for the save, for tests that watch the loading or the opening. `isTop`
 * reads `isCovered` at each call, so switching that variable covers or uncovers the pages that are
 * already open.
 */
function openPage(conversationId: string): StoryPlay {
  const page = createPageLife(`story-${pages.size}`, '/stories/chat', {
    isTop: () => !isCovered,
    close() {},
    changed() {},
  })
  pages.add(page)
  return createStoryPlay(page, conversationId, stage)
}
/**
 * Resolves at the first state in which the save is loaded and nothing blocks a new turn.
 */
const isFree = (play: StoryPlay) => waitUntil(play.state, (state) => !state.loading && !isBusy(state))
/**
 * The order matters: the opening can only be skipped once the save is there, and a line sent while
 * it still plays would stay in the input.
 */
async function open(conversationId?: string): Promise<StoryPlay> {
  const play = openPage(conversationId ?? (await newSave()))
  await waitUntil(play.state, ({ loading }) => !loading)
  play.skipOpening()
  await isFree(play)
  return play
}
/**
 * Resolves when the turn is over. Tests that look at a running turn don't await it, but wait for
 * `sending` instead.
 */
async function say(play: StoryPlay, text: string) {
  play.input.set(text)
  await play.sendLine()
}
/**
 * Counts the energy entries of the user, not their amounts. Tests compare the count with an
 * earlier one, so entries from before don't matter.
 */
const bills = () => app.service.state.people.get('20001')?.purse.ledger('energy').length ?? 0
/**
 * The user's lines as the page shows them. Failed ones carry a mark, so one comparison checks both
 * text and outcome: a failed 你好 reads 你好（未成）.
 */
const said = ({ state }: StoryPlay) =>
  state
    .get()
    .messages.filter(({ senderType }) => senderType === 'USER')
    .map(({ content, failed }) => `${content}${failed ? '（未成）' : ''}`)
/**
 * The user's lines in all saves of the service, save by save in the order in which the saves were
 * created.
 */
const storedTexts = () =>
  [...app.service.state.storySaves.values()].flatMap(({ lines }) =>
    lines.filter(({ senderType }) => senderType === 'USER').map(({ content }) => content),
  )

test('a turn is visible while it is being written, and is then replaced by the stored lines', async () => {
  const play = await open()
  const before = bills()
  // The streaming line is gone when the turn has ended, so its presence is recorded at each change
  // of the state.
  const seen: boolean[] = []
  play.state.watch(({ messages }) => seen.push(messages.some(({ streaming }) => streaming)))
  play.input.set(' 谁在那里？ ')
  // two taps only send one turn
  await Promise.all([play.sendLine(), play.sendLine()])
  const { messages, progress, sending, save } = play.state.get()
  expect(seen).toContain(true)
  // The first tap empties the input before it awaits anything. The second one therefore finds no
  // text and returns, which leaves one turn and, below, one bill.
  expect([sending, save?.turnNo, play.input.get()]).toEqual([false, 1, ''])
  expect(messages.every(({ messageOrder }) => messageOrder < 1_000_000_000)).toBe(true)
  expect(said(play)).toEqual(['谁在那里？'])
  // the changes made by the turn stay visible
  expect(progress.affectionChanges).toHaveLength(1)
  expect(progress.suggestions.length).toBeGreaterThan(0)
  expect(bills() - before).toBe(1)
})

test('a turn whose answer breaks off is found again, and paid once', async () => {
  const play = await open()
  const before = bills()
  // `times: 1` cuts only the first answer, so whatever the play sends afterwards gets through.
  app.service.faults.add({ path: '/story/conversations/*', method: 'POST', times: 1, cutAfter: 4 })
  void say(play, '你好')
  await waitUntil(play.state, ({ sending }) => sending)
  await moveOnUntil(() => !play.state.get().sending)
  // Both ways are allowed here: the play finds the turn by itself, or shows it as failed and sends
  // it again. Either way there must be one line, turn 1 and one bill.
  if (play.state.get().failedTurn) await play.retryFailedTurn()
  await waitUntil(play.state, ({ save }) => save?.turnNo === 1)
  expect([said(play), play.state.get().failedTurn, bills() - before]).toEqual([['你好'], undefined, 1])
})

test('a turn that is found after it was shown as failed is no longer offered again, and is paid once', async () => {
  const play = await open()
  const before = bills()
  const { faults } = app.service
  faults.add({ path: '/story/conversations/*', method: 'POST', times: 1, cutAfter: 2 })
  // Without `times` this refusal lasts until `faults.clear()`. The play can't look up what became
  // of the turn meanwhile and has to show it as failed.
  faults.add({ path: '/story/conversations/*', method: 'GET', refuse: { code: 500, message: '', status: 503 } })
  void say(play, '你好')
  await waitUntil(play.state, ({ sending }) => sending)
  await moveOnUntil(() => play.state.get().failedTurn !== undefined)
  faults.clear()
  await moveOnUntil(() => play.state.get().save?.turnNo === 1)
  // Dismissing a failed turn puts its text back into the input. The turn has been found by now, so
  // the input must stay empty, or the user would send the same text twice.
  play.dismissFailedTurn()
  expect([said(play), play.input.get(), bills() - before]).toEqual([['你好'], '', 1])
})

test('a chat pass pays for turns with the models that are marked with it', async () => {
  const user = app.service.state.people.get('20001') ?? expect.unreachable()
  // A pass without an end can't run out, however far the clock is moved.
  user.chatPassUntil = Number.POSITIVE_INFINITY
  const play = await open()
  const before = bills()
  await say(play, '你好')
  expect([said(play), bills() - before]).toEqual([['你好'], 0])
})

test('each save keeps its own draft', async () => {
  const [one, other] = [await newSave(), await newSave()]
  const first = await open(other)
  first.input.set('写在别处的')
  // Ending the page shows that the draft outlives the page on which it was typed.
  for (const page of pages) page.end()
  const play = await open(one)
  play.input.set('写在这里的')
  const { fetchStorySave } = await import('./api')
  for (const [id, text] of [
    [other, '写在别处的'],
    [one, '写在这里的'],
  ] as const) {
    // The same play moves from one save to the other and back. The input follows a little later
    // than the save, so the test waits for the text.
    play.applyStorySave(await fetchStorySave(id))
    await waitUntil(play.input, (typed) => typed === text)
  }
})

// The test service reacts to the # words in a line; these two make it leave the answer without an
// end.
test.each(['#无尾 再说一次', '#断线 再说一次'])(
  'a turn without an end (%s) fails within a minute, and its text can be taken back',
  async (text) => {
    const play = await open()
    void say(play, text)
    await waitUntil(play.state, ({ sending }) => sending)
    expect(await moveOnUntil(() => play.state.get().failedTurn !== undefined)).toBeLessThan(60)
    expect(said(play)).toEqual([`${text}（未成）`])
    play.dismissFailedTurn()
    // Once the failed turn is dismissed, no local line may be left: the page shows exactly the
    // lines of the save.
    expect([play.input.get(), play.state.get().messages]).toEqual([text, play.state.get().save?.messages])
  },
)

test('a failed turn can be sent again or taken back', async () => {
  const play = await open()
  // The second character is addressed for the first try only and is cleared again before the
  // retry. The request must name that character all the same, because the addressee belongs to the
  // turn and not to the page.
  play.addressTo(play.state.get().save?.characters[1]?.agentId)
  const before = bills()
  breakConnection('/chat/stream')
  void say(play, '你好')
  await waitUntil(play.state, ({ sending }) => sending)
  await moveOnUntil(() => play.state.get().failedTurn !== undefined)
  expect(said(play)).toEqual(['你好（未成）'])
  play.addressTo(undefined)
  await play.retryFailedTurn()
  const turns = () => app.service.seen.filter(({ path }) => path.endsWith('/chat/stream'))
  const [turn] = turns()
  expect(turn?.body).toMatchObject({ content: '你好', target_model_id: play.state.get().save?.characters[1]?.agentId })
  expect([said(play), bills() - before]).toEqual([['你好'], 1])

  // Kept to check that a failed turn leaves suggestions, affection changes and the rest of the
  // progress as they were.
  const { progress } = play.state.get()
  await say(play, '#失败')
  expect(play.state.get().progress).toEqual(progress)
  expect(play.state.get().failedTurn?.errorText).toBe('这一幕没有生成出来，能量已退还')
  // the service would only repeat the old failure, so the next try has a new request id
  play.input.set('新写的')
  await play.retryFailedTurn()
  // 你好 accounts for one id, however often it was sent, and #失败 for two, one for each try: 1 + 2 =
  // 3.
  expect(new Set(turns().map(({ body }) => (body as Record<string, string>).client_request_id)).size).toBe(3)
  expect(play.input.get()).toBe('新写的')
  play.dismissFailedTurn()
  // The input already holds new text, so the dismissed text must not overwrite it. The count of
  // bills is still 1: the two failed tries leave nothing to pay.
  expect([said(play), play.input.get(), bills() - before]).toEqual([['你好'], '新写的', 1])

  // whatever the user does next, the failed text is kept
  await say(play, '#失败 我的话')
  await play.continueStory()
  expect(play.input.get()).toBe('#失败 我的话')
  await say(play, '#失败 我的话')
  await say(play, '换一句')
  // `sendLine` takes 换一句 out of the input before it sends. That leaves the input empty, and the
  // failed text can return there while the new line goes out.
  expect([said(play).at(-1), play.input.get()]).toEqual(['换一句', '#失败 我的话'])
})

test('if a turn fails after the user has opened another save, its text is kept for its own save', async () => {
  const play = await open()
  const own = play.state.get().conversationId
  void say(play, '#失败 我的话')
  await waitUntil(play.state, ({ sending }) => sending)
  const { fetchStorySave } = await import('./api')
  const { turnOutbox } = await import('./turnOutbox')
  // The play now shows another save while the turn of the first one is still running.
  play.applyStorySave(await fetchStorySave(await newSave()))
  // The outbox goes on with the turn whatever the play shows, so the refusal has to be read there.
  await moveOnUntil(() => turnOutbox.state.get().some(({ state }) => state === 'refused'))
  // The save that is open now must show nothing of the failure: no failed turn, no returned text
  // and no line.
  expect([play.state.get().failedTurn, play.input.get(), said(play)]).toEqual([undefined, '', []])
  play.applyStorySave(await fetchStorySave(own))
  await waitUntil(play.input, (typed) => typed === '#失败 我的话')
})

test('if a phone number is required, the text returns to the input and the user is asked for the number', async () => {
  // The mock stands in for the real prompt and records the reason the user is given.
  const ask = vi.spyOn(prompts, 'bindPhone').mockImplementation(() => {})
  const play = await open()
  await say(play, '#错误 42830')
  // Other refusals leave a failed line to retry or dismiss. This one leaves none, and the text is
  // back in the input without a dismissal.
  expect([said(play), play.input.get(), play.state.get().failedTurn]).toEqual([[], '#错误 42830', undefined])
  expect(ask).toHaveBeenCalledWith('绑定手机号后才能继续聊天')
})

test('a turn continues after the user has left, and is shown when they return', async () => {
  const id = await newSave()
  const first = await open(id)
  const before = bills()
  void say(first, '我出去一下')
  await waitUntil(first.state, ({ messages }) => messages.some(({ streaming }) => streaming))
  const shown = first.state.get()
  for (const page of pages) page.end()
  const second = openPage(id)
  // The second page has sent nothing itself; `sending` becomes true because it takes up the turn
  // that is still running for this save.
  await waitUntil(second.state, ({ save, sending }) => save !== undefined && sending)
  expect(said(second)).toEqual(['我出去一下'])
  await moveOnUntil(() => second.state.get().save?.turnNo === 1)
  await isFree(second)
  expect([said(second), bills() - before]).toEqual([['我出去一下'], 1])
  // Compared by identity: a page that has ended must not receive new lines, not even equal ones.
  expect(first.state.get().messages).toBe(shown.messages)
})

test('a scene can be regenerated, and stays unchanged if that fails', async () => {
  const play = await open()
  await say(play, '开始吧')
  // Reads the state anew at each call, so it gives the scene of turn 1 as it is at that moment.
  const scene = () =>
    play.state.get().messages.filter(({ turnNo, senderType }) => turnNo === 1 && senderType !== 'USER')
  const old = scene()
  const last = old.at(-1)
  if (!last) throw new Error('no scene')
  app.service.faults.add({
    path: '/story/conversations/*',
    method: 'POST',
    times: 1,
    refuse: { code: 500, message: '忙' },
  })
  await play.act('regenerate', last)
  expect(scene()).toEqual(old)
  // The suggestions must be there again after the refusal, or the user would be left without them.
  expect(play.state.get().progress.suggestions.length).toBeGreaterThan(0)
  // the end of the stream gets lost, but the scene is written
  app.service.faults.add({ path: '/story/conversations/*', method: 'POST', times: 1, cutAfter: 3 })
  void play.act('regenerate', last)
  await waitUntil(play.state, ({ sending }) => sending)
  await moveOnUntil(() => !play.state.get().sending)
  // The stream told nothing about the new text, so it can only come from the stored save.
  await waitUntil(play.state, () => scene()[0]?.content !== old[0]?.content)
  // Regenerating replaces the scene of turn 1. It adds neither a line of the user nor a turn.
  expect([said(play), play.state.get().save?.turnNo]).toEqual([['开始吧'], 1])
})

test('a regenerated scene starts with the character that the user addressed at first', async () => {
  const play = await open()
  const named = play.state.get().save?.characters[0]?.agentId
  const speakers = () =>
    play.state
      .get()
      .messages.flatMap(({ turnNo, senderType, senderId }) =>
        turnNo === 1 && senderType === 'CHARACTER' ? senderId : [],
      )
  play.addressTo(named)
  await say(play, '你怎么看？')
  expect(speakers()[0]).toBe(named)
  // Nobody is addressed any more when the scene is regenerated, so the first speaker has to come
  // from the turn itself.
  play.addressTo(undefined)
  const last = play.state.get().messages.at(-1)
  if (last) await play.act('regenerate', last)
  expect(speakers()[0]).toBe(named)
})

test('a scene that is regenerated after the user has left is shown later, and can be regenerated again', async () => {
  const play = await open()
  await say(play, '开始吧')
  const before = bills()
  const scene = ({ state }: StoryPlay) => state.get().messages.findLast(({ senderType }) => senderType !== 'USER')
  const old = scene(play)
  if (!old) throw new Error('no scene')
  void play.act('regenerate', old)
  await waitUntil(play.state, ({ messages }) => messages.some(({ streaming }) => streaming))
  for (const page of pages) page.end()
  const again = openPage(play.state.get().conversationId)
  // nothing else can be sent meanwhile
  await waitUntil(again.state, ({ save, sending }) => save !== undefined && sending)
  // A regenerated scene has new lines with new ids, so a changed id shows that the page has got
  // the new version.
  await moveOnUntil(() => scene(again)?.id !== old.id)
  await isFree(again)
  const second = scene(again)
  if (!second) throw new Error('no scene')
  await again.act('regenerate', second)
  expect(scene(again)?.id).not.toBe(second.id)
  // `before` was read after the first turn, so only the two regenerations count, the one the user
  // left and the one on the new page.
  expect(bills() - before).toBe(2)
})

test('after the user has left, a refused message is reported at once, a refused scene when they return', async () => {
  const play = await open()
  await say(play, '开始吧')
  const scene = play.state.get().messages.findLast(({ senderType }) => senderType !== 'USER')
  if (!scene) throw new Error('no scene')
  // Opens the save on a page of its own, starts `act` there and ends the pages before the service
  // refuses. The delay of the fault leaves time for that.
  const leaveDuring = async (act: (one: StoryPlay) => Promise<unknown>) => {
    bannerSlot.clear()
    const left = await open(play.state.get().conversationId)
    // The save may still hold a draft from the previous round, such as the text of a refused
    // message.
    left.input.set('')
    app.service.faults.add({
      path: '/story/conversations/*',
      method: 'POST',
      times: 1,
      delay: 300,
      refuse: { code: 400, message: '内容不合适' },
    })
    const action = act(left)
    await waitUntil(left.state, ({ sending }) => sending)
    for (const page of pages) page.end()
    await action
  }
  const told = async () => {
    await moveOnUntil(() => bannerSlot.get() !== undefined)
    return [bannerSlot.get()?.title, bannerSlot.get()?.message]
  }
  await leaveDuring((one) => say(one, '不该说的'))
  expect(await told()).toEqual(['有一条消息没有发出去', '内容不合适：不该说的'])
  bannerSlot.clear()
  const again = await open(play.state.get().conversationId)
  await waitUntil(again.input, (text) => text === '不该说的')
  // The text is back in the input on return, so the banner isn't shown a second time.
  expect([said(again), bannerSlot.get()]).toEqual([['开始吧'], undefined])

  await leaveDuring((one) => one.act('regenerate', scene))
  await open(play.state.get().conversationId)
  // The banner is read only after the save has been opened again. Its message is checked for the
  // reason alone.
  expect(await told()).toEqual(['这一幕没有重说成功', expect.stringContaining('内容不合适')])
})

test('if two pages show the same save, only the upper one gets the text of a refused message back', async () => {
  const below = await open()
  const above = openPage(below.state.get().conversationId)
  await isFree(above)
  app.service.faults.add({
    path: '/story/conversations/*',
    method: 'POST',
    times: 1,
    delay: 500,
    refuse: { code: 400, message: '内容不合适' },
  })
  void say(above, '要紧的话')
  await moveOnUntil(() => above.state.get().failedTurn !== undefined)
  // The failed line stays with the page that sent it, and the lower page doesn't get the text into
  // its input.
  expect([said(above), below.input.get()]).toEqual([['要紧的话（未成）'], ''])
  above.dismissFailedTurn()
  expect([above.input.get(), below.input.get()]).toEqual(['要紧的话', ''])
  // The lower page must become free as well and keep no trace of the refused line.
  await waitUntil(below.state, (state) => !isBusy(state) && said(below).length === 0)
})

test('the user can rewind the story to a line, or continue from there in a new save', async () => {
  const play = await open()
  for (const text of ['一', '二', '三']) await say(play, text)
  const line = play.state.get().messages.find(({ turnNo, senderType }) => turnNo === 1 && senderType !== 'USER')
  if (!line) throw new Error('no line')
  play.input.set('先另开分支再说')
  await play.act('fork', line)
  // The new save ends with turn 1, while the original keeps its three: 一, 二, 三 from the original
  // and 一 from the copy.
  expect([said(play), storedTexts()]).toEqual([['一'], ['一', '二', '三', '一']])
  expect(play.input.get()).toBe('先另开分支再说')
  // Saves come in the order in which they were created, so the first one is the original and not
  // the fork.
  const [original] = app.service.state.storySaves.values()
  const first = await open(original?.id)
  await first.act('rewind', first.state.get().messages.find(({ id }) => id === line.id) ?? line)
  expect(said(first)).toEqual(['一'])
  // Three turns were played and the story goes back to turn 1, so 3 - 1 = 2 are taken back.
  expect(toastSlot.get()?.text).toContain('已回溯 2 轮剧情')
})

test('what has become of a story on another device is shown when the user returns to the app', async () => {
  const play = await open()
  for (const text of ['一', '二']) await say(play, text)
  const { conversationId, messages } = play.state.get()
  const turnId = messages.find(({ turnNo }) => turnNo === 1)?.turnId
  tellAppState('hidden')
  // This goes past the play, which can't know of the rewind until the app is resumed and it loads
  // the save again.
  await post(`/story/conversations/${conversationId}/turns/${turnId}/rewind`, {})
  tellAppState('resumed')
  await waitUntil(play.state, () => said(play).length === 1)
})

test('a story that is rewound after a gateway has given up takes no new message, which would be deleted', async () => {
  const play = await open()
  for (const text of ['一', '二']) await say(play, text)
  const line = play.state.get().messages.find(({ turnNo, senderType }) => turnNo === 1 && senderType !== 'USER')
  if (!line) throw new Error('no line')
  const { conversationId } = play.state.get()
  const path = `/story/conversations/${conversationId}/turns/${line.turnId}/rewind`
  // The rewind reaches the service late. If 三 were written before that, going back to turn 1 would
  // delete it and only 一 would remain.
  app.service.faults.add({ path, times: 1, arrivesAfter: 3000 })
  void play.act('rewind', line)
  await waitUntil(play.state, ({ switching }) => switching)
  // the user doesn't wait for the end, but opens the story again
  const again = await open(conversationId)
  await say(again, '三')
  expect([said(again), storedTexts()]).toEqual([
    ['一', '三'],
    ['一', '三'],
  ])
})

test('older lines are added before the others, but not after the user has opened another save', async () => {
  const id = await newSave()
  const save = app.service.state.storySaves.get(id)
  const line = save?.lines[0]
  if (!save || !line) throw new Error('no save')
  // Lines m0 to m159. The page first gets the newest 100, which are m60 to m159.
  save.lines = Array.from({ length: 160 }, (_, place) => ({ ...line, id: `m${place}`, turnNo: 0, source: 'CHAT' }))
  const play = await open(id)
  expect(play.state.get().messages).toHaveLength(100)
  // Two calls at once must load one portion of 50, m10 to m59. With two portions the list would
  // begin at m0.
  await Promise.all([play.loadOlder(), play.loadOlder()])
  expect(
    play.state
      .get()
      .messages.map(({ id: one }) => one)
      .slice(0, 2),
  ).toEqual(['m10', 'm11'])
  // older lines stay when the newest ones are loaded again
  await play.reload()
  expect(play.state.get().messages).toHaveLength(150)
  // Not awaited, so that the other save is opened while the older lines are on their way. They
  // belong to the first save and must be dropped.
  const loading = play.loadOlder()
  const other = await newSave()
  const { fetchStorySave } = await import('./api')
  play.applyStorySave(await fetchStorySave(other))
  await loading
  expect(play.state.get().messages.every(({ conversationId }) => conversationId === other)).toBe(true)
})

test('the opening is animated only the first time, and no message can be sent meanwhile', async () => {
  const id = await newSave()
  const play = openPage(id)
  await waitUntil(
    play.state,
    ({ openingPlaying, messages }) => openingPlaying && messages.some(({ content }) => content.length > 3),
  )
  play.input.set('等不及了')
  await play.sendLine()
  // `sendLine` returns early during the opening and leaves the text in the input.
  expect(said(play)).toEqual([])
  await moveOnUntil(() => !play.state.get().openingPlaying)
  // When the animation is over, the page shows the stored lines and nothing of the animated ones.
  expect(play.state.get().messages).toEqual(play.state.get().save?.messages)
  const again = openPage(id)
  await waitUntil(again.state, ({ loading }) => !loading)
  expect(again.state.get()).toMatchObject({ openingPlaying: false })
  // the text that was typed during the opening is kept
  await waitUntil(again.input, (text) => text === '等不及了')
})

test.each([
  ['a story', () => newSave(), '/storyComment'],
  ['a card', () => newGame(), '/agentComment'],
])('lines of %s can be shared in its comments', async (_, begin, comments) => {
  const push = vi.spyOn(router, 'push').mockResolvedValue(undefined)
  const play = await open(await begin())
  for (const line of play.state.get().messages) play.toggleSelection(line)
  await play.shareSelectedMessages()
  expect(push.mock.lastCall?.[0]).toBe(comments)
  // The hook after each test only clears calls, so the real `push` is put back here.
  push.mockRestore()
})

test('a card game ends with its results, and two taps start one new game', async () => {
  const play = await open(await newGame())
  play.addressTo('somebody')
  await say(play, '往前走')
  const { game } = play.state.get().progress
  expect(game).toMatchObject({ round: 1, statChanges: [{ delta: expect.any(Number) }, { delta: 1 }] })
  await play.enterEnding()
  expect(stage.showSettlement).toHaveBeenCalledTimes(1)
  // An addressee has no meaning in a card game, so no request may carry one, although `addressTo`
  // was called.
  expect(app.service.seen.some(({ body }) => JSON.stringify(body ?? '').includes('target_model_id'))).toBe(false)
  const count = () => app.service.state.storySaves.size
  const before = count()
  await Promise.all([play.startNewCardGame(), play.startNewCardGame()])
  expect(count() - before).toBe(1)
  expect(play.state.get().progress.game?.round).toBe(0)
  // the user starts a new game before the turn with the result has ended
  stage.showSettlement.mockResolvedValueOnce(true)
  play.skipOpening()
  await play.enterEnding()
  await waitUntil(play.state, ({ progress, switching }) => !switching && progress.game?.round === 0)
  // One save comes from the two taps and one from the settlement.
  expect(count() - before).toBe(2)
})

test('a toast announces a new chapter, and an ending is shown once', async () => {
  const play = await open(await newSave('50002'))
  await say(play, '#章节')
  expect(toastSlot.get()?.text).toBe('进入第 2 章：赎客')
  await say(play, '#结局')
  expect(stage.showEnding).toHaveBeenCalledTimes(1)
  await say(play, '还没完')
  expect(stage.showEnding).toHaveBeenCalledTimes(1)
  // The ending stays in the progress after a further turn, which is why showing it needs a check
  // of its own.
  expect(play.state.get().progress).toMatchObject({ ending: { title: '故事停在这里' }, chapterNumber: 2 })
})

test('an ending is shown once, even if the answer that contains it is lost', async () => {
  const play = await open()
  // The service carries out the turn, but its answer doesn't arrive. The play learns of the ending
  // only by loading the save.
  app.service.faults.add({ path: '/story/conversations/*', method: 'POST', times: 1, loseAnswer: true })
  await say(play, '#结局')
  await moveOnUntil(() => !play.state.get().sending)
  await play.reload()
  // The comparison also covers the number of calls: one entry means that the ending was shown
  // once.
  expect(stage.showEnding.mock.calls).toMatchObject([[{ title: '故事停在这里' }, {}]])
})

test('an ending that arrives after the user has left is shown once, when they return', async () => {
  const conversationId = await newSave()
  const left = await open(conversationId)
  const said = say(left, '#结局')
  for (const page of pages) page.end()
  await said
  expect(stage.showEnding).not.toHaveBeenCalled()
  await open(conversationId)
  // `open` can return before the ending is shown, so this waits for the call.
  await vi.waitFor(() => expect(stage.showEnding).toHaveBeenCalledTimes(1))
  await open(conversationId)
  expect(stage.showEnding).toHaveBeenCalledTimes(1)
})

test('an ending that arrives while another page covers the story is shown afterwards', async () => {
  const play = await open()
  isCovered = true
  // `isCovered` is shared by the whole test file. Without `finally`, a failing turn would leave
  // the pages of later tests covered.
  await say(play, '#结局').finally(() => {
    isCovered = false
  })
  expect(stage.showEnding).not.toHaveBeenCalled()
  await play.tellEnding()
  expect(stage.showEnding).toHaveBeenCalledTimes(1)
})

test('continuing without own messages leads through all chapters to an ending', async () => {
  const play = await open(await newSave('50002'))
  const { chapterTotal } = play.state.get().progress
  // Twelve turns are enough to get through the chapters. Turns after the ending must not show it
  // again.
  for (let turn = 0; turn < 12; turn++) await play.continueStory()
  expect(stage.showEnding).toHaveBeenCalledTimes(1)
  expect(play.state.get().progress).toMatchObject({ chapterNumber: chapterTotal, ending: { title: '有人叫你' } })
})

test('a new story has no players, and the first one to finish it has rank 1', async () => {
  const story = app.service.state.stories.get('50002')
  if (!story) throw new Error('no story')
  // A copy under an id of its own, so that nobody has finished it yet. The only player to do so
  // gets rank 1 and 100 percent.
  app.service.state.stories.set('60001', { ...story, id: '60001', plays: 0 })
  const play = await open(await newSave('60001'))
  expect(await fetchEndings('60001')).toMatchObject({ totalPlayers: 0, playersByKind: new Map() })
  await say(play, '#结局')
  expect(stage.showEnding).toHaveBeenCalledWith(expect.anything(), { rank: 1, percent: 100 })
  expect(await fetchEndings('60001')).toMatchObject({ totalPlayers: 1, playersByKind: new Map([['OPEN', 1]]) })
})

test('a game opens before the models are loaded, and keeps its preferred model', async () => {
  // The list of models is shared, so one that is already loaded has to be forgotten first.
  chatModels.reset()
  let arrive = () => {}
  // The function passed to a promise runs at once, so `arrive` already releases the answer when it
  // is called below.
  const until = new Promise<void>((done) => {
    arrive = done
  })
  app.service.faults.add({ path: '/model/getAiList', times: 1, until })
  const play = await open(await newGame())
  expect(play.state.get()).toMatchObject({ models: [], chosenModelId: 2 })
  arrive()
  await vi.waitFor(() => expect(play.state.get().models).not.toEqual([]))
  // The list that arrives later must not replace the model that was chosen without it.
  expect(play.state.get().chosenModelId).toBe(2)
})
