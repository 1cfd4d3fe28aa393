/*
 * Runs the memory and notes holders against a test service and checks their state, the toasts and
 * the requests the service has seen. Faults make the service refuse a path a given number of
 * times. A second holder with the same conversation id plays the part of a reopened sheet, since
 * unsaved texts are shared between holders by id. Answers to the confirmation questions are fixed
 * when a holder is opened.
 */
import { beforeEach, expect, test } from 'vitest'
import { apiPost } from '@/core/api'
import { runTestService } from '@/core/testKit'
import { checkConversationSummary, fetchArchives } from '@/shared/archives'
import { snackSlot, toastSlot } from '@/ui/feedback/slots'
import { createAgentNotes } from './agentNotes'
import { postPermanentMemory } from './api'
import { createConversationMemory } from './conversationMemory'
import { parseAutoSummaryConfig, readNoteCut } from './records'

const app = runTestService()
// Without this, a toast left by an earlier test could satisfy an expectation.
beforeEach(() => toastSlot.clear())

const yes = async () => true
/**
 * One answer serves all three questions. The tests about unsaved text use ids of their own,
 * because that text is stored by id.
 */
const openMemory = (answer = yes, id = '10001') =>
  createConversationMemory(id, { confirmEmpty: answer, confirmToggle: answer, wantsUnsaved: answer })
const openNotes = (answer = yes) => createAgentNotes('10001', { confirmDelete: answer, confirmClear: answer })
/**
 * Reads are left out, so an empty list means that no change was sent.
 */
const posts = () => app.service.seen.filter(({ method }) => method === 'POST')

test('two taps save the permanent memory once, and it is not emptied without confirmation', async () => {
  const memory = openMemory()
  await memory.load()
  // Needs no await here: with no unsaved text there is no question, and startEdit finishes before
  // it returns.
  memory.startEdit()
  memory.type('  我叫小雨  ')
  // The first call sets savingMemory before it first waits, so the second one returns at once and
  // a single POST is sent.
  await Promise.all([memory.saveEdit(), memory.saveEdit()])
  expect(memory.state.get()).toMatchObject({ savedContent: '我叫小雨', editing: false, savingMemory: false })
  expect([toastSlot.get()?.text, posts().length]).toEqual(['永久记忆已保存', 1])

  const careful = openMemory(async () => false)
  await careful.load()
  careful.startEdit()
  // The space is trimmed to an empty text while a memory is saved, so the user is asked. The
  // answer is no, which leaves the editor open and the number of POSTs at 1.
  careful.type(' ')
  await careful.saveEdit()
  expect([careful.state.get().editing, posts().length]).toEqual([true, 1])
})

test('unsaved text survives a failed save and closing the sheet, and can be put back after "取消"', async () => {
  const memory = openMemory(yes, 'story:1')
  await memory.load()
  memory.startEdit()
  memory.type('很长的一段话')
  // The refusal carries no message of its own, so the toast shows the text from api.ts and not the
  // fallback '保存失败'.
  app.service.faults.add({ path: '/conversation/permanent-memory', times: 1, refuse: { code: 500, message: '' } })
  await memory.saveEdit()
  expect([memory.state.get().editing, toastSlot.get()?.text]).toEqual([true, '永久记忆保存失败'])
  // The failed save changed nothing in the service, so the stored base still matches and the text
  // opens during load.
  const again = openMemory(yes, 'story:1')
  await again.load()
  expect([again.state.get().editing, again.text.get()]).toEqual([true, '很长的一段话'])
  again.cancelEdit()
  const third = openMemory(yes, 'story:1')
  await third.load()
  expect(third.state.get().editing).toBe(false)
  // The offer belongs to the holder that was cancelled, so the text returns in again and not in
  // third.
  snackSlot.get()?.action?.onTap()
  expect([again.state.get().editing, again.text.get()]).toEqual([true, '很长的一段话'])
})

test('unsaved text replaces a memory that has changed since only if the user agrees', async () => {
  const write = async (text: string) => {
    const other = openMemory(yes, 'story:2')
    await other.load()
    await other.startEdit()
    other.type(text)
    return other
  }
  // Gives the service a first memory, which is the base of the texts typed next.
  await (await write('我叫小雨。')).saveEdit()
  // the text is the same as before, so there is nothing to keep
  ;(await write('我叫小雨。啊')).type('我叫小雨。')
  const second = openMemory(yes, 'story:2')
  await second.load()
  expect(second.state.get().editing).toBe(false)

  // Leaves text unsaved that is based on '我叫小雨。', then changes the memory directly, as a summary
  // would.
  await write('我叫小雨，怕黑。')
  await postPermanentMemory('story:2', '我叫小雨。五月我们去看了海。')
  // The order matters. The yes keeps the text and moves it to the new memory; the no then drops it
  // and shows the service's memory. The other way round, nothing would be left to agree to.
  for (const [answer, text] of [
    [yes, '我叫小雨，怕黑。'],
    [async () => false, '我叫小雨。五月我们去看了海。'],
  ] as const) {
    const memory = openMemory(answer, 'story:2')
    await memory.load()
    // once the user has agreed, the unsaved text belongs to the new memory and opens at once
    if (answer === yes) expect(memory.state.get().editing).toBe(false)
    await memory.startEdit()
    expect(memory.text.get()).toBe(text)
  }
})

test('a summary that is added while the user edits the memory is overwritten only if the user agrees', async () => {
  // Can be changed later, so that the same holder first gets a no and then a yes.
  let isMineWanted = false
  const memory = openMemory(async () => isMineWanted, 'story:3')
  await memory.load()
  await memory.startEdit()
  memory.type('我叫小雨。')
  await postPermanentMemory('story:3', '五月我们去看了海。')
  // The service now has neither the loaded memory nor the typed text, so saveEdit asks. The no
  // closes the editor and shows the service's memory.
  await memory.saveEdit()
  expect(memory.state.get()).toMatchObject({ savedContent: '五月我们去看了海。', editing: false, savingMemory: false })
  isMineWanted = true
  // The declined text was still stored and is offered again. After this yes the loaded memory is
  // up to date, so the save below has nothing to ask.
  await memory.startEdit()
  expect(memory.text.get()).toBe('我叫小雨。')
  await memory.saveEdit()
  expect(memory.state.get().savedContent).toBe('我叫小雨。')
})

test("a memory that failed to load can't be edited or saved", async () => {
  // Only the settings are refused, which shows that one failed request out of the two is enough to
  // block editing.
  app.service.faults.add({ path: '/conversation/auto-summary/config', times: 1, refuse: { code: 500, message: '' } })
  const memory = openMemory()
  await memory.load()
  memory.startEdit()
  await memory.saveEdit()
  expect(memory.state.get()).toMatchObject({ loadFailed: true, editing: false })
  expect(posts()).toEqual([])
  // The fault was meant for one request and is used up, so trying again succeeds.
  await memory.load()
  expect(memory.state.get()).toMatchObject({ loadFailed: false, summaryConfig: { turnInterval: 10 } })
})

test('the user can turn on summaries and set their interval, which is between 10 and 100 turns', async () => {
  const careful = openMemory(async () => false)
  await careful.load()
  await careful.toggleAutoSummary(true)
  expect(posts()).toEqual([])
  const memory = openMemory()
  await memory.load()
  await memory.toggleAutoSummary(true)
  // Changing the interval asks no question, and it must not reset enabled, which was set just
  // before.
  await memory.setSummaryInterval(30)
  expect(memory.state.get().summaryConfig).toMatchObject({ enabled: true, turnInterval: 30 })
  const read = (object: object) => parseAutoSummaryConfig({ ...object }).turnInterval
  // 5 is raised to 10 and 500 is lowered to 100, while the string '30' is read as a number. 20.5
  // is not rounded but gives the default 10, just like a missing value.
  expect([5, 500, '30', 20.5, undefined].map((turn_interval) => read({ turn_interval }))).toEqual([10, 100, 30, 10, 10])
  // The number 1 counts as on, but the string 'true' doesn't.
  expect([true, 1, 'true'].map((enabled) => parseAutoSummaryConfig({ enabled }).enabled)).toEqual([true, true, false])
})

test("the agent's notes can be corrected, deleted and cleared, and a toast says if a long one was cut", async () => {
  // Four statements give three notes, as the question '我是谁？' yields none. In the notes, the user's
  // '我' becomes '用户' and '你' becomes '我'.
  app.service.state.chatOf('20001', '10001').messages.push({
    id: 'told',
    from: 'user',
    text: '你好，我叫小雨。我对花生过敏！我是谁？我喜欢你念信给我听。',
    createdAt: Date.now(),
  })
  const notes = openNotes()
  await notes.load()
  expect(notes.state.get().notes).toEqual(['用户叫小雨', '用户对花生过敏', '用户喜欢我念信给用户听'])
  const [first = '', second = ''] = notes.state.get().notes
  // The same text with spaces around it counts as already corrected, and a blank one as not
  // corrected. Neither sends a request.
  expect(await notes.correct(first, ` ${first} `)).toBe(true)
  expect(await notes.correct(first, ' ')).toBe(false)
  expect(posts()).toEqual([])
  // One character over the limit of 200, so the service cuts it and the toast says so.
  expect(await notes.correct(first, '新'.repeat(201))).toBe(true)
  expect(toastSlot.get()?.text).toBe('已修改，超过 200 字的部分没有保存')
  app.service.faults.add({ path: '/conversation/agent-notes/update', times: 1, refuse: { code: 500, message: '' } })
  // The refusal makes the holder load the notes again. None of them has the new text, so the
  // result is false and the second note can still be removed below.
  expect(await notes.correct(second, '别的')).toBe(false)
  await notes.remove(second)
  expect(notes.state.get().notes).toHaveLength(2)
  const careful = openNotes(async () => false)
  await careful.load()
  await careful.clear()
  expect(careful.state.get().notes).toHaveLength(2)
  await notes.clear()
  expect(notes.state.get()).toMatchObject({ notes: [], busy: false })
  // A cut without a given length counts as 200 characters, and without a cut there is no length at
  // all.
  expect([readNoteCut({ truncated: true }), readNoteCut({ truncated: true, max_chars: 150 }), readNoteCut({})]).toEqual(
    [200, 150, undefined],
  )
})

test('notes that fail to load are shown as failed, not as empty', async () => {
  app.service.faults.add({ path: '/conversation/agent-notes', times: 1, refuse: { code: 500, message: '' } })
  const notes = openNotes()
  await notes.load()
  // The holder knows no notes yet, so the failure is shown. load itself doesn't reject.
  expect(notes.state.get().failed).toBe(true)
})

test('the first archive takes over the memory of the conversation, which is summarized every 10 turns', async () => {
  const memory = openMemory()
  await memory.load()
  await postPermanentMemory('10001', '我叫小雨')
  await apiPost('/conversation/auto-summary/config', {
    body: { conversation_id: '10001', enabled: true, turn_interval: 10 },
  })
  await apiPost('/chat/archive/create', { body: { model_id: '10001' } })
  const archives = await fetchArchives('10001')
  // The inactive archive holds the earlier conversation, and the active one is the new, empty
  // conversation.
  const [place = '', fresh = ''] = [false, true].map(
    (isActive) => `10001#${archives.find((archive) => archive.isActive === isActive)?.id}`,
  )
  // The tenth turn makes a summary and starts the count again, so the eleventh leaves it at 1.
  for (let turn = 0; turn < 11; turn++) await checkConversationSummary(place)
  const [old, open] = [openMemory(yes, place), openMemory(yes, fresh)]
  await Promise.all([old.load(), open.load()])
  // The summary is added below the existing memory and doesn't replace it.
  expect(old.state.get().savedContent).toMatch(/^我叫小雨\n最近 10 轮/)
  expect([old.state.get().summaryConfig.accumulatedTurns, open.state.get().savedContent]).toEqual([1, ''])
})

test('the memory of a friend is deleted when the user removes the friend', async () => {
  const { phone } = app.service.state
  phone.befriend('20001', '10004')
  // The memory's key has a prefix, while the friendship is ended with the plain id.
  await postPermanentMemory('sim:10004', '我们说好周五见')
  phone.removeFriend('20001', '10004')
  // Makes the start of the second friendship differ from the first, even if both begin at the same
  // moment.
  phone.befriend('20001', '10004').since += 1
  const memory = openMemory(yes, 'sim:10004')
  await memory.load()
  expect(memory.state.get().savedContent).toBe('')
})
