/*
 * Runs the composer, the form rules and the agent picker against a test service that can delay,
 * refuse or lose answers. Most scenarios follow a post through a failure: the first composer
 * publishes or is closed, then a second one is opened to see what is restored. The service and the
 * stored draft outlive a single composer, so the tests compare post counts with a number taken at
 * their start. Short fixed waits let the composer's asynchronous start finish before the form is
 * changed.
 */
import { expect, test, vi } from 'vitest'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import type { PostAgentRef } from '@/shared/records/references'
import { hideSnack } from '@/ui/feedback'
import { snackSlot } from '@/ui/feedback/slots'
import { createAgentPicker } from './agentPicker'
import { createPostComposer } from './postComposer'
import { canPublish, isPollValid } from './postForm'

/**
 * Shared by the tests below, so posts made by one test are still there in the next.
 */
const app = runTestService()

const agentRef = (agentId: string): PostAgentRef => ({
  agentId,
  name: '沈砚',
  avatarUrl: '',
  intro: '',
  connectCount: 0,
  available: true,
  unavailableReason: '',
})

/**
 * Builds a composer on a minimal page. Closing the page marks it as dead, records the result and
 * then runs the listeners, so a listener already sees `alive` as false.
 */
function openComposer(preset?: PostAgentRef) {
  const listeners = new Set<() => void>()
  const closedWith: unknown[] = []
  const page = {
    alive: true,
    onClose(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    close(result?: unknown) {
      page.alive = false
      closedWith.push(result)
      // Iterates over a copy, because a listener may remove itself or others while the page
      // closes.
      for (const listener of [...listeners]) listener()
    },
  }
  // The third argument replaces the image picker and the object URLs, so no dialog or real picture
  // is needed.
  const composer = createPostComposer(page, preset, {
    pickImage: async () => new File(['pixels'], 'a.png', { type: 'image/png' }),
    openAddress: () => 'blob:a',
    closeAddress: () => {},
  })
  return { composer, page, closedWith, form: () => composer.form.get(), state: () => composer.state.get() }
}

/** The post is published, but the answer gets lost, and the first search for the post fails as well. */
function loseAnswers() {
  // The fault covers two requests, so a repeated send loses its answer as well. The 504 then hits
  // the first lookup of the author's posts, and the composer can't tell whether the post exists.
  app.service.faults.add({ path: '/post/createPost', times: 2, loseAnswer: true })
  app.service.faults.add({ path: '/post/author-posts', times: 1, gatewayStatus: 504 })
}

/**
 * Counts requests, including refused ones, while postsOf counts what the service has stored. The
 * difference shows whether something was sent twice or published twice.
 */
const published = () => app.service.seen.filter(({ path }) => path === '/post/createPost')
const postsOf = (userId: string) => [...app.service.state.posts.values()].filter(({ authorId }) => authorId === userId)

test('a poll needs a question and two different answers', () => {
  // "a" and "a " don't count as two different answers, and the empty option doesn't count at all,
  // so this poll is one answer short.
  const poll = { question: '谁', options: ['a', 'a ', ''] }
  expect(isPollValid(poll)).toBe(false)
  expect(isPollValid({ ...poll, options: ['a', 'b'] })).toBe(true)
  const form = { text: '  ', publishing: false, errorText: '', poll: undefined, agent: undefined }
  // In order: blank text alone, blank text with a picture, and the same while publishing is under
  // way.
  expect([canPublish(form, false), canPublish(form, true), canPublish({ ...form, publishing: true }, true)]).toEqual([
    false,
    true,
    false,
  ])
})

test('publishing waits for the upload of the picture, and two taps publish a post once', async () => {
  const { composer, closedWith } = openComposer()
  composer.pickRecommendedAgent(agentRef('10001'))
  composer.write(' 第一条 ')
  // The delay keeps the upload running long enough for publish to be called in the middle of it.
  app.service.faults.add({ path: '/upload/uploadImage', times: 1, delay: 60 })
  void composer.picture.choose()
  await vi.waitFor(() => expect(composer.picture.state.get().uploading).toBe(true))
  // Both calls start in the same tick. One close and one request show that the second call sends
  // nothing, and the content_url in that request shows that the first waited for the upload.
  await Promise.all([composer.publish(), composer.publish()])
  expect(closedWith).toEqual([true])
  expect(published().map(({ body }) => body)).toMatchObject([
    { content: ' 第一条 ', content_url: expect.stringContaining('/media/uploads/'), model_id: '10001' },
  ])
})

test('a post is published once despite lost answers, and the next form is empty', async () => {
  const before = postsOf('20001').length
  const { composer, form } = openComposer()
  composer.pickRecommendedAgent(agentRef('10001'))
  composer.write('只发一次')
  loseAnswers()
  await composer.publish()
  // The text stays in the form, and the error tells the user that trying again won't create a
  // duplicate.
  expect(form()).toMatchObject({ text: '只发一次', errorText: expect.stringContaining('不会重复') })
  await composer.publish()
  // Two publish calls but one more post: the second call settles the first one instead of adding
  // to it.
  expect(postsOf('20001')).toHaveLength(before + 1)
  const next = openComposer()
  // A fixed wait, because vi.waitFor would succeed at once on a form that is still empty, before a
  // draft had time to appear.
  await new Promise((done) => setTimeout(done, 30))
  expect(next.form().text).toBe('')
})

test('a post that was published despite a lost answer is not restored as unsent text', async () => {
  const before = postsOf('20001').length
  const first = openComposer()
  await new Promise((done) => setTimeout(done, 10))
  first.composer.pickRecommendedAgent(agentRef('10001'))
  first.composer.write('没人听见')
  loseAnswers()
  await first.composer.publish()
  first.page.close()
  // Slows the lookup down so that askingForLast can be seen as true before it turns false.
  app.service.faults.add({ path: '/post/author-posts', times: 1, delay: 150 })
  const second = openComposer()
  await vi.waitFor(() => expect(second.state().askingForLast).toBe(true))
  await vi.waitFor(() => expect(second.state().askingForLast).toBe(false))
  expect(second.form().text).toBe('')
  expect(snackSlot.get()?.text).toBe('上次写的帖子已经发出')
  second.composer.pickRecommendedAgent(agentRef('10001'))
  second.composer.write('找到了')
  // This time the lookup of the author's posts isn't disturbed, so a single publish finds the post
  // despite the lost answers and closes the page with true.
  app.service.faults.add({ path: '/post/createPost', times: 2, loseAnswer: true })
  await second.composer.publish()
  expect(second.closedWith).toEqual([true])
  // The two are "没人听见" from the first form and "找到了" from the second.
  expect(postsOf('20001')).toHaveLength(before + 2)
})

test('changes that were made to a post after a lost answer are restored on the next visit', async () => {
  const first = openComposer()
  await new Promise((done) => setTimeout(done, 10))
  first.composer.pickRecommendedAgent(agentRef('10001'))
  first.composer.addPoll()
  first.composer.editPollQuestion('去哪')
  first.composer.editPollOption(0, '山')
  first.composer.editPollOption(1, '海')
  loseAnswers()
  await first.composer.publish()
  // The form now differs from what was sent, so finding the sent post on the service must not
  // discard the draft.
  first.composer.editPollQuestion('去哪里玩')
  first.page.close()
  const second = openComposer()
  await vi.waitFor(() => expect(second.form().poll?.question).toBe('去哪里玩'))
})

test('a post that is corrected or extended after a lost answer replaces the first version, unless others have liked it', async () => {
  const before = postsOf('20001').length
  // Leaves the short text stored on the service with its answer lost, while the form already holds
  // the longer text.
  const publishHalf = async () => {
    const opened = openComposer()
    await new Promise((done) => setTimeout(done, 10))
    opened.composer.pickRecommendedAgent(agentRef('10001'))
    opened.composer.write('先说一半。')
    loseAnswers()
    await opened.composer.publish()
    opened.composer.write('先说一半，再说一半')
    return opened
  }
  // A Map iterates in insertion order, so slicing off the first `before` posts leaves those of
  // this test.
  const ownTexts = () =>
    postsOf('20001')
      .slice(before)
      .map(({ text }) => text)
  const { composer } = await publishHalf()
  await composer.publish()
  expect(ownTexts()).toEqual(['先说一半，再说一半'])

  // also after a restart, unless others have reacted to the first post
  for (const likes of [0, 1]) {
    // With 0 likes the short post is replaced; with 1 like it stays beside the longer one. The
    // first round goes from one long post to two. The second then expects those two, the short one
    // and a third long one.
    const left = await publishHalf()
    left.page.close()
    // The newest post is the short one that publishHalf has just stored. Its likes are set
    // directly on the service, as if others had reacted while the form was closed.
    const half = postsOf('20001').at(-1)
    if (half) half.likes = likes
    // Leaves out the short post, whose fate depends on the likes.
    const known = ownTexts().slice(0, -1)
    const later = openComposer()
    await vi.waitFor(() => expect(later.form().text).toBe('先说一半，再说一半'))
    await new Promise((done) => setTimeout(done, 50))
    await later.composer.publish()
    expect(ownTexts()).toEqual([...known, ...(likes > 0 ? ['先说一半。'] : []), '先说一半，再说一半'])
  }
})

test('a text that never arrived is not published beside the longer one that its author has made of it', async () => {
  const { composer } = openComposer()
  composer.pickRecommendedAgent(agentRef('10001'))
  composer.write('先说一半')
  // Without `times` the fault stays active until stop() is called, so each attempt of this publish
  // is refused and the text is never stored.
  const stop = app.service.faults.add({ path: '/post/createPost', refuse: { code: 500, status: 500 } })
  await composer.publish()
  stop()
  const before = published().length
  composer.write('先说一半，再说一半')
  await composer.publish()
  // toMatchObject also compares the length of an array, so this proves that one request was sent
  // and that the short text wasn't sent again before it.
  expect(published().slice(before)).toMatchObject([{ body: { content: '先说一半，再说一半' } }])
})

test('a different new post does not replace one that was published despite a lost answer', async () => {
  const before = postsOf('20001').length
  const first = openComposer()
  await new Promise((done) => setTimeout(done, 10))
  first.composer.pickRecommendedAgent(agentRef('10001'))
  first.composer.addPoll()
  first.composer.editPollQuestion('去哪')
  first.composer.editPollOption(0, '山')
  first.composer.editPollOption(1, '海')
  loseAnswers()
  await first.composer.publish()
  // The user agrees to discard the form, although the poll has already reached the service.
  await first.composer.mayLeave(async () => true)
  first.page.close()
  const second = openComposer()
  await new Promise((done) => setTimeout(done, 30))
  second.composer.removePoll()
  second.composer.pickRecommendedAgent(agentRef('10001'))
  // "海" is also an option of the lost poll and part of the later "好想去海边". Such an overlap must not
  // make one post replace another.
  second.composer.write('海')
  loseAnswers()
  await second.composer.publish()
  // a new text in the same form is another post
  second.composer.write('')
  second.composer.write('好想去海边')
  await second.composer.publish()
  // The three are the poll, "海" and "好想去海边".
  expect(postsOf('20001').length).toBe(before + 3)
})

test("if an agent can't be recommended, the user picks another one and keeps the text and the poll", async () => {
  const { composer, form, state } = openComposer()
  composer.pickRecommendedAgent(agentRef('10001'))
  composer.write('安利')
  composer.addPoll()
  composer.editPollQuestion('好吗')
  composer.editPollOption(0, '好')
  composer.editPollOption(1, '很好')
  // The message is empty, so the notice has to come from the texts that are kept for the error
  // codes.
  const refuse = (code: number) =>
    app.service.faults.add({ path: '/post/createPost', times: 1, refuse: { code, message: '' } })
  refuse(40063)
  await composer.publish()
  expect(state()).toMatchObject({
    mode: 'pickAgent',
    pickerNotice: '和 TA 聊满 5 句后才能推荐',
    pickerFromCompose: true,
  })
  // Code 40063 concerns this agent, so the choice is cleared while the text and the poll stay.
  expect(form()).toMatchObject({ agent: undefined, text: '安利', poll: { question: '好吗' } })
  composer.pickRecommendedAgent(agentRef('10001'))
  refuse(40061)
  await composer.publish()
  expect(state()).toMatchObject({ mode: 'pickAgent', recommendationRequired: true })
  // Code 40061 keeps the chosen agent but makes the recommendation required, which removes the
  // picker's skip action.
  expect(form().agent?.agentId).toBe('10001')
  // Leaving a picker that was opened from the form leads back to the form, so the page must not
  // close, even though the callback would agree.
  expect(await composer.mayLeave(async () => true)).toBe(false)
  expect(state().mode).toBe('compose')
})

test('an unfinished post is restored when the form opens again, and deleted if the user discards it', async () => {
  const first = openComposer()
  await new Promise((done) => setTimeout(done, 10))
  first.composer.pickRecommendedAgent(agentRef('10001'))
  first.composer.write('写了一半')
  first.page.close()
  const second = openComposer()
  await vi.waitFor(() => expect(second.form()).toMatchObject({ text: '写了一半', agent: { agentId: '10001' } }))
  expect(second.state().mode).toBe('compose')
  // Agreeing to leave also deletes the draft, which the third composer confirms by staying empty.
  expect(await second.composer.mayLeave(async () => true)).toBe(true)
  second.page.close()
  await new Promise((done) => setTimeout(done, 10))
  const third = openComposer()
  await new Promise((done) => setTimeout(done, 30))
  expect(third.form().text).toBe('')
})

test('an agent that was chosen on another page is checked before it can be recommended', async () => {
  const known = openComposer(agentRef('10001'))
  // The mode is set before createPostComposer returns, so the form isn't offered until the check
  // has passed.
  expect(known.state().mode).toBe('checkingPreset')
  await vi.waitFor(() => expect(known.state().mode).toBe('compose'))
  expect(known.form().agent?.agentId).toBe('10001')
  const stranger = openComposer(agentRef('10012'))
  await vi.waitFor(() => expect(stranger.state()).toMatchObject({ mode: 'pickAgent', pickerNotice: /5 句/ }))
})

test("the agent picker checks an agent once, can search, and is skipped if the service doesn't support it", async () => {
  // Only the page is borrowed from this composer. The picker reports to a mock owner, so its calls
  // can be counted.
  const { page } = openComposer()
  const owner = { pickRecommendedAgent: vi.fn(), stopRecommending: vi.fn() }
  const picker = createAgentPicker(page, owner, '')
  await picker.lists.own.ensure()
  const [candidate] = picker.lists.own.state.get().items
  if (!candidate) throw new Error('the user has agents')
  // A candidate marked as ineligible is turned down from the list data alone, and without a reason
  // the general text is shown.
  await picker.pick({ ...candidate, eligible: false, ineligibleReason: undefined })
  expect(picker.state.get().notice).toBe('暂时不能推荐这个智能体')
  // The second call finds checkingId already set and returns, so the owner hears of the agent
  // once.
  await Promise.all([picker.pick(candidate), picker.pick(candidate)])
  expect(owner.pickRecommendedAgent).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ agentId: candidate.agentId, role: 'AUTHOR' }),
  )
  picker.search('没有这个名字')
  // The keyword follows only after the picker's pause of 350 ms, which is within the default
  // timeout of vi.waitFor.
  await vi.waitFor(() => expect(picker.state.get().keyword).toBe('没有这个名字'))
  await picker.lists.own.ensure()
  expect(picker.lists.own.state.get().items).toEqual([])
  app.service.faults.add({ path: '/post/agent-candidates', refuse: { code: 404 } })
  // Both refreshes get a 404, but the flag inside the picker lets only the first one reach the
  // owner.
  await picker.lists.linked.refresh()
  await picker.lists.linked.refresh()
  expect(owner.stopRecommending).toHaveBeenCalledOnce()
})

test('a post that is still being sent when the user returns is published, or restored if that fails', async () => {
  const before = postsOf('20001').length
  const publishAndLeave = async (text: string) => {
    const { composer, page } = openComposer()
    await new Promise((done) => setTimeout(done, 20))
    composer.pickRecommendedAgent(agentRef('10001'))
    composer.write(text)
    // Not awaited, so that the page closes and the next form opens while the request is still
    // under way.
    const publishing = composer.publish()
    page.close()
    const next = openComposer()
    await publishing
    await new Promise((done) => setTimeout(done, 50))
    return next
  }
  // The 80 ms delay outlasts the opening of the next form, which therefore meets a post whose
  // outcome is still unknown.
  app.service.faults.add({ path: '/post/createPost', times: 1, delay: 80 })
  const published = await publishAndLeave('已经在路上')
  expect([published.form().text, postsOf('20001').length]).toEqual(['', before + 1])
  published.page.close()
  app.service.faults.add({ path: '/post/createPost', times: 1, delay: 80, refuse: { code: 500 } })
  // The refused post comes back as text in a form that was already open when the refusal arrived.
  expect((await publishAndLeave('没发出去')).form().text).toBe('没发出去')
})

test('if the session ends while publishing, no error is shown, and the post is restored after signing in', async () => {
  const { composer, page } = openComposer()
  await new Promise((done) => setTimeout(done, 20))
  composer.pickRecommendedAgent(agentRef('10001'))
  composer.write('过期前写的')
  // Removes a message left by an earlier test, so that an empty slot at the end means that this
  // publish showed none.
  hideSnack()
  for (const path of ['/post/createPost', '/login/refresh'])
    app.service.faults.add({ path, times: 1, refuse: { code: 401, status: 401 } })
  // Closes the page when the session ends. That happens here because the request and the refresh
  // of the login are both refused with 401. The handler is removed again below, so that it can't
  // act in later tests.
  session.onSignedOut = () => page.close()
  await composer.publish()
  session.onSignedOut = undefined
  expect([page.alive, snackSlot.get()]).toEqual([false, undefined])
  await app.signIn('20001')
  // The draft survives the end of the session and returns once the same user has signed in again.
  const next = openComposer()
  await vi.waitFor(() => expect(next.form().text).toBe('过期前写的'))
})

test('the form shows no error of its own if the user has to bind a phone number first', async () => {
  const { composer, form } = openComposer()
  await new Promise((done) => setTimeout(done, 20))
  composer.pickRecommendedAgent(agentRef('10001'))
  composer.write('绑定以后再发')
  app.service.faults.add({ path: '/post/createPost', times: 1, refuse: { code: 42830, message: '请先绑定' } })
  await composer.publish()
  // Although the refusal carries a message, errorText stays empty. The form keeps its text and is
  // no longer publishing, so the user can send it again.
  expect(form()).toMatchObject({ text: '绑定以后再发', publishing: false, errorText: '' })
})
