/*
 * Drives real comment lists and writers against a test service, and checks both what the user
 * would see and which requests went out. `openWriter` joins a list, a writer and a small page
 * object; faults queued on the service then refuse, delay or swallow chosen requests. The same
 * service and the stored unsent words are shared by the tests, so many of them use an agent id of
 * their own. Opening a second writer on the same target plays the next visit, usually after
 * `leave` has closed the first page.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { parseSharedMessage } from '@/shared/records/sharedMessage'
import { snackSlot } from '@/ui/feedback/slots'
import { findAddedComment, readCommentLocation, readThread } from './comment'
import { createCommentList } from './commentList'
import { createCommentWriter, type WriterOptions } from './commentWriter'
import { findSent } from './sentComments'

/**
 * Several tests compare the whole list of recorded requests, so they rely on a record that starts
 * empty for each test.
 */
const app = runTestService()

/**
 * The writer builds its `place` from type and id. Tests that spread this object and replace the id
 * therefore keep their unsent comments apart from those written here.
 */
const agent = { type: 'model', id: '10001', profileType: 'casual' }

/**
 * Supplies just the two members of a page that the writer uses. Removing a listener does nothing
 * here, so listeners stay until the page is left, and they run again if `leave` is called twice.
 */
const openPage = () => {
  const listeners: (() => void)[] = []
  const page = {
    alive: true,
    onClose(listener: () => void) {
      listeners.push(listener)
      return () => {}
    },
  }
  const leave = () => {
    // This must change before the listeners run, because the writer checks `alive` to decide
    // whether a failed text goes back into the field or waits for the next visit.
    page.alive = false
    for (const listener of listeners) listener()
  }
  return { page, leave }
}

const leaving: (() => void)[] = []
afterEach(() => {
  // `splice(0)` empties the array while handing over its entries, so a page from one test isn't
  // closed again after the next one. Pages that a test has left itself are left a second time
  // here.
  for (const leave of leaving.splice(0)) leave()
})

/**
 * Each call creates its own list and page, like a separately opened screen. Two calls with the
 * same target share what is on the service and what is stored, but not their rows or their input.
 */
function openWriter(target = agent, options: WriterOptions = {}) {
  const list = createCommentList(target)
  const { page, leave } = openPage()
  leaving.push(leave)
  const writer = createCommentWriter(page, list, options)
  const rows = () => list.state.get().items
  // Resolves even if sending fails, because `send` catches the error and explains it to the user.
  // Tests therefore look at the text, the rows or the requests to learn the outcome.
  const write = async (text: string) => {
    writer.write(text)
    await writer.send()
  }
  return { list, writer, rows, write, leave, read: () => writer.state.get() }
}

/** The comment arrives, but the answers get lost, and looking it up fails, too. */
function loseAnswers() {
  // Two lost answers cover the first attempt and its automatic repeat. With only one, the repeat
  // would succeed and the text wouldn't return to the field.
  app.service.faults.add({ path: '/comment/addComment', times: 2, loseAnswer: true })
  app.service.faults.add({ path: '/comment/getComment', times: 1, gatewayStatus: 504 })
  app.service.faults.add({ path: '/comment/getSonComment', times: 1, gatewayStatus: 504 })
}

/**
 * Lists the bodies in the order of arrival, including requests that were refused or whose answer
 * was lost. The count therefore shows attempts, not saved comments.
 */
const added = () => app.service.seen.filter(({ path }) => path === '/comment/addComment').map(({ body }) => body)

test('a comment record is read from all field names, with defaults for missing fields', () => {
  // The reply says parent 9, but it is expected to carry the id of the comment above it, which is
  // empty here. Its pinned mark is dropped, and the text '4' is read as a number.
  const thread = readThread({ replies: [{ pinned: true, parent_id: 9 }], totalReplies: '4' }, 'model')
  expect(thread).toMatchObject({
    comment: { id: '', content: '', author: { displayName: '未知用户', deleted: false }, parentId: undefined },
    replies: [{ pinned: false, parentId: '' }],
    total: 4,
    loaded: 1,
  })
  // Untidy values on purpose: parent '0' stands for no parent, and 'YES ' counts as true despite
  // its capitals and the space.
  const record = {
    parent_id: '0',
    user_deleted: 'YES ',
    vip_status: '2',
    title: '版主',
    review_status: 'pending_review',
  }
  const under = (type: string, more = {}) => readThread({ parentComment: { ...record, ...more } }, type).comment
  expect(under('model')).toMatchObject({
    parentId: undefined,
    pendingReview: true,
    author: { displayName: '已注销用户', deleted: true, label: 'VIP' },
  })
  // The VIP label hides the title, so the title can only show once `vip_status` is 0, and then
  // under a post but not under an agent.
  expect(under('article', { vip_status: 0 }).author.label).toBe('版主')
  expect(under('model', { vip_status: 0 }).author.label).toBe('')
  expect(findAddedComment({ data: { comment: { id: 1 } } })).toEqual({ id: 1 })
  expect(findAddedComment([1])).toBeUndefined()
})

test('the position of a comment is read, and an invalid page becomes the first page', () => {
  const found = { found: ' TRUE ', root_comment_id: ' 5 ' }
  // Pages count from 1 here, while the list subtracts 1 to get its start page. Without the lower
  // limit, -3 would make it ask for page -4. The missing comment id is taken from the root.
  expect(readCommentLocation({ ...found, parent_page: -3, reply_offset: 'x' })).toEqual({
    commentId: '5',
    rootId: '5',
    parentPage: 1,
    replyOffset: 0,
  })
  // Unlike the mark for deleted users, which accepts 'YES ', this one doesn't take 'yes' for true.
  expect(readCommentLocation({ ...found, found: 'yes' })).toBeUndefined()
  expect(readCommentLocation({ found: 1 })).toBeUndefined()
})

test('a new comment comes first, a reply goes below its comment, and the reply count stays correct', async () => {
  const { list, writer, rows, write } = openWriter()
  await list.refresh()
  await write(' 第一 ')
  expect(rows()[0]?.comment).toMatchObject({ content: '第一', own: true, canDelete: true })
  // Only three replies come with a comment at first, so a total above 3 guarantees that some are
  // still to be loaded when the user answers.
  const root = rows().find(({ total }) => total > 3)
  if (!root) throw new Error('the sample has long threads')
  const { id } = root.comment
  writer.reply({ rootId: id, replyCommentId: root.replies[0]?.id, userName: '甲', userId: '20003' })
  await write('回答')
  const now = () => rows().find(({ comment }) => comment.id === id)
  // The total grows by one, but `loaded` stays at 3. It is the offset of the next request, and
  // counting the user's own reply would skip one that hasn't been fetched.
  expect(now()).toMatchObject({ expanded: true, total: root.total + 1, loaded: 3 })
  expect(added()).toMatchObject([
    { parent_id: '0', reply_id: '', notice_type: 1, type: 0, content: '第一' },
    { parent_id: id, reply_comment_id: root.replies[0]?.id, reply_id: '20003', notice_type: 2 },
  ])
  await list.loadMoreReplies(id)
  const texts = now()?.replies.map(({ content }) => content)
  // Fetched replies are filtered by id before they are appended. All the old texts and the new one
  // must be there, so the distinct texts number one more than the old total.
  expect(new Set(texts).size).toBe(root.total + 1)
  const answer = now()?.replies.find(({ content }) => content === '回答')
  if (answer) await list.remove(answer)
  // Three replies were fetched from offset 3, which makes 6. Removing the user's own reply lowers
  // the total but not `loaded`, since it was never counted there.
  expect(now()).toMatchObject({ total: root.total, loaded: 6 })
  // if all replies are loaded, the user's new one leaves nothing to load
  while ((now()?.loaded ?? 0) < root.total) await list.loadMoreReplies(id)
  writer.reply({ rootId: id, userName: '甲', userId: '20003' })
  await write('再答')
  // With nothing left to load, the new reply raises both numbers together. If only the total grew,
  // the list would offer to load a reply that is already shown.
  expect(now()).toMatchObject({ total: root.total + 1, loaded: root.total + 1 })
  expect(writer.state.get()).toMatchObject({ text: '', replyTo: undefined, sending: false })
})

test('a refused comment returns to the input with its reply target, before newer text', async () => {
  const { writer, read } = openWriter()
  // The delay keeps the first request open long enough for a second `send` and for newer text to
  // be typed.
  app.service.faults.add({ path: '/comment/addComment', refuse: { code: 500, message: '忙' }, delay: 60 })
  const replyTo = { rootId: '1', userName: '甲', userId: '2' }
  writer.reply(replyTo)
  writer.write('很长的一段话')
  const sending = writer.send()
  // Returns without a request because `sending` is still true.
  await writer.send()
  writer.write('又一句')
  await sending
  expect(read()).toMatchObject({ text: '很长的一段话\n又一句', replyTo, sending: false })
  expect(added()).toHaveLength(1)
})

test('the message of a refusal disappears when the comment is sent again', async () => {
  // the other tests leave unsent comments on the first agent
  const { writer, write } = openWriter({ ...agent, id: '10002' })
  app.service.faults.add({ path: '/comment/addComment', times: 1, refuse: { code: 500, message: '忙' } })
  await write('再来一次')
  expect(snackSlot.get()?.text).toBe('忙')
  // No new text is written: the refused one is back in the field, and `send` hides the old message
  // before it starts.
  await writer.send()
  expect(snackSlot.get()).toBeUndefined()
})

test('a comment that fails without a network causes no error in the list', async () => {
  const { list, write } = openWriter()
  await list.refresh()
  // A gateway error isn't a refusal, so the writer can't know whether the comment arrived. It
  // tells the user so and reloads the list quietly.
  const isDown = { gatewayStatus: 504 }
  app.service.faults.add({ path: '/comment/addComment', ...isDown })
  app.service.faults.add({ path: '/comment/getComment', ...isDown })
  await write('喂')
  // `send` doesn't wait for that quiet reload, so the test counts list requests until it must have
  // gone out.
  await vi.waitFor(() =>
    expect(app.service.seen.filter(({ path }) => path === '/comment/getComment').length).toBeGreaterThan(2),
  )
  expect(list.state.get()).toMatchObject({ loading: false, error: undefined })
})

test('a comment is saved only once, even if several answers are lost', async () => {
  const { list, writer, rows, write, read } = openWriter({ ...agent, type: 'article', id: firstPost() })
  await list.refresh()
  loseAnswers()
  await write('只说一遍')
  expect(read().text).toBe('只说一遍')
  // The same content gives the same key, so the stored entry is found again and its request id is
  // reused. The service can then recognise the comment that it already has.
  await writer.send()
  await list.refresh()
  expect(rows().filter(({ comment }) => comment.content === '只说一遍')).toHaveLength(1)
  expect(added()[0]).toMatchObject({ notice_type: 5, target_type: 'article' })
  app.service.faults.add({ path: '/comment/addComment', times: 1, loseAnswer: true })
  await write('一次就好')
  // A single lost answer is cured by the repeat inside `send`: the field stays empty and the
  // comment appears without a refresh.
  expect([read().text, rows()[0]?.comment.content]).toEqual(['', '一次就好'])
})

test('a comment without an answer does not return to the input if it is found in the list', async () => {
  const { list, writer, rows, write, read } = openWriter({ ...agent, id: '10006' })
  await list.refresh()
  await write('好')
  // Both answers are lost again, but this time the lookup works. Finding the comment counts as
  // success, so the reply target is cleared as well.
  app.service.faults.add({ path: '/comment/addComment', times: 2, loseAnswer: true })
  writer.reply({ rootId: rows()[0]?.comment.id ?? '', userName: '甲', userId: '2' })
  await write('答')
  expect(read()).toMatchObject({ text: '', replyTo: undefined })
  expect(rows()[0]?.replies.map(({ content }) => content)).toEqual(['答'])
  // an older comment with the same text isn't this one
  app.service.faults.add({ path: '/comment/addComment', times: 2, refuse: { code: 503, status: 503 } })
  await write('好')
  expect(read().text).toBe('好')
})

test('a comment may still arrive for some seconds after its answer was lost', async () => {
  const comment = { kind: 'comment', place: '', key: '', id: '1', order: 1, text: '慢', details: {} }
  const entry = { ...comment, state: 'undelivered' } as const
  const now = Date.now()
  // Both entries were sent 30 seconds ago, so only the time since the answer was lost differs.
  // After 1 second the comment may still be on its way; after 9 seconds its absence counts as an
  // answer.
  expect(await findSent(agent, { ...entry, at: now - 30_000, lostAt: now - 1000 })).toBe('unsure')
  expect(await findSent(agent, { ...entry, at: now - 30_000, lostAt: now - 9000 })).toBeUndefined()
})

test('if the answer is lost and the user corrects or extends the comment, only the last version remains', async () => {
  const { list, rows, write, read } = openWriter({ ...agent, id: '10004' })
  await list.refresh()
  loseAnswers()
  await write('前半句。')
  // This hits the withdrawal of the first version, which comes before the new one is sent. As long
  // as the withdrawal fails, the new text goes back to the field and the old entry stays marked as
  // edited.
  app.service.faults.add({ path: '/comment/addComment', times: 1, gatewayStatus: 504 })
  await write('前半句，后半句')
  expect(read().text).toBe('前半句，后半句')
  // this says nothing of the first comment
  app.service.faults.add({ path: '/comment/addComment', times: 1, refuse: { code: 429 } })
  await write(read().text)
  // The withdrawal succeeds at last: the first version is sent again under its old id to learn
  // which comment it is, then removed, and only then does the final text go out.
  await write(`${read().text}。`)
  await list.refresh()
  const texts = rows().map(({ comment }) => comment.content)
  expect(texts.filter((text) => text.includes('前半句'))).toEqual(['前半句，后半句。'])
})

test('a comment that may have arrived is not deleted because another one contains its text', async () => {
  const place = { ...agent, id: '10005' }
  const first = openWriter(place, { shared: [parseSharedMessage({ content: '在吗' })] })
  // every text contains the empty text of this comment
  loseAnswers()
  // A shared message is enough to send without words. After the failure this entry isn't taken
  // back for editing, so the texts that follow don't replace it.
  await first.write('')
  first.writer.dropShared()
  loseAnswers()
  await first.write('好')
  // Clearing the field ends the link to '好'. The next text begins with the same character but is a
  // different comment, so both must remain.
  first.writer.write('')
  await first.write('好想去海边')
  loseAnswers()
  await first.write('海')
  expect(first.read().text).toBe('海')
  first.writer.write('海\n风')
  first.leave()
  // Storing the unsent words goes on after `leave` has returned, so the next visit has to wait a
  // moment.
  await new Promise((done) => setTimeout(done, 20))
  // text that has arrived doesn't return to the field
  const second = openWriter(place)
  await vi.waitFor(() => expect(second.read().text).toBe('风'))
  await second.write('海风')
  await second.list.refresh()
  const texts = second.rows().map(({ comment }) => comment.content)
  // The newest comment comes first. The empty text at the end belongs to the one that held only
  // the shared message.
  expect(texts.slice(0, 5)).toEqual(['海风', '海', '好想去海边', '好', ''])
})

/**
 * Declared below its first use, which works because the test bodies run after the whole module has
 * been evaluated.
 */
const firstPost = () => [...app.service.state.posts.keys()][0] ?? ''

test('a comment that fails after the page was closed is in the input on the next visits', async () => {
  const place = { ...agent, id: '10002' }
  const first = openWriter(place)
  app.service.faults.add({ path: '/comment/addComment', times: 1, refuse: { code: 500 }, delay: 40 })
  const sending = first.write('别丢了我')
  // The page closes while the request is still delayed. The refusal then finds no field to return
  // the text to, so the entry stays stored for later visits.
  first.leave()
  await sending
  const second = openWriter(place)
  await vi.waitFor(() => expect(second.read().text).toBe('别丢了我'))
  // The second visit ends without sending. Showing the text there must not use it up, or the third
  // visit would find an empty field.
  second.leave()
  await new Promise((done) => setTimeout(done, 20))
  const third = openWriter(place)
  await vi.waitFor(() => expect(third.read().text).toBe('别丢了我'))
})

test('an unsent comment is restored with its picture', async () => {
  // For posts, a picture is uploaded only on sending, so what has to survive the closed page is
  // the file itself, not an address.
  const place = { ...agent, type: 'article', id: firstPost() }
  const pictureTools = { pickImage: async () => new File(['pixels'], 'a.png'), closeAddress: () => {} }
  const first = openWriter(place, { pictureTools })
  // Unsent words are restored asynchronously. The pause lets that end before the test puts its own
  // text and picture in.
  await new Promise((done) => setTimeout(done, 20))
  first.writer.write('看图')
  await first.writer.picture.choose('gallery')
  first.leave()
  const second = openWriter(place)
  await vi.waitFor(() => expect(second.read().text).toBe('看图'))
  expect(second.writer.picture.read()).toMatchObject({ name: 'a.png' })
})

test('a picture without words is there again until it is sent, but shared messages are not', async () => {
  const place = { ...agent, id: '10008' }
  const pictureTools = {
    pickImage: async () => new File(['pixels'], 'a.png', { type: 'image/png' }),
    openAddress: () => 'blob:a',
    closeAddress: () => {},
  }
  const first = openWriter(place, { pictureTools, shared: [parseSharedMessage({ content: '在吗' })] })
  await new Promise((done) => setTimeout(done, 20))
  await first.writer.picture.choose('gallery')
  first.leave()
  const second = openWriter(place, { pictureTools })
  await vi.waitFor(() => expect(second.writer.picture.read()).not.toBe(''))
  expect(second.read().shared).toEqual([])
  // There is no text, but a shown picture is enough for `send` to go ahead.
  await second.writer.send()
  second.leave()
  const third = openWriter(place)
  // Here nothing must appear, which `waitFor` can't prove because it would pass at once. A fixed
  // pause gives a wrongly restored picture time to show up.
  await new Promise((done) => setTimeout(done, 50))
  expect([third.writer.picture.read(), added().length]).toEqual(['', 1])
})

test('a comment that is still being sent with its picture is not in the input on the next visit', async () => {
  const place = { ...agent, id: '10007' }
  const first = openWriter(place, {
    pictureTools: {
      pickImage: async () => new File(['pixels'], 'a.png', { type: 'image/png' }),
      openAddress: () => 'blob:a',
      closeAddress: () => {},
    },
  })
  await new Promise((done) => setTimeout(done, 20))
  app.service.faults.add({ path: '/upload/uploadImage', times: 1, delay: 120 })
  // Not awaited, because the upload has to be still running when the user sends and leaves.
  void first.writer.picture.choose('gallery')
  await vi.waitFor(() => expect(first.writer.picture.state.get().uploading).toBe(true))
  const sending = first.write('看图')
  // Far shorter than the upload's 120 ms, so the page closes while `send` is still waiting for the
  // picture to settle.
  await new Promise((done) => setTimeout(done, 20))
  first.leave()
  const second = openWriter(place)
  await sending
  await new Promise((done) => setTimeout(done, 50))
  expect(added()).toMatchObject([{ content: '看图', type: 1 }])
  expect(second.read().text).toBe('')
})

test('a comment that arrives after its page was closed appears on the next visit', async () => {
  app.service.faults.add({ path: '/comment/addComment', times: 1, delay: 300 })
  const first = openWriter()
  const sending = first.write('走之前留一句')
  // Leaving only after the request has reached the service makes sure that the comment is under
  // way, with its answer still held back.
  await vi.waitFor(() => expect(added()).toHaveLength(1))
  first.leave()
  const onOutdated = vi.fn()
  const { list, rows } = openWriter(agent, { onOutdated })
  await list.refresh()
  await sending
  // On success the closed page announces a late arrival for its place. The second writer watches
  // for that, reloads its list and reports `onOutdated`.
  await vi.waitFor(() => expect(rows()[0]?.comment.content).toBe('走之前留一句'))
  expect(onOutdated).toHaveBeenCalledOnce()
})

test('an unsent reply is restored as a reply, and is saved only once', async () => {
  const place = { ...agent, id: '10003' }
  const first = openWriter(place)
  await first.write('开头')
  const rootId = first.rows()[0]?.comment.id ?? ''
  app.service.faults.add({ path: '/comment/addComment', times: 1, refuse: { code: 500 } })
  first.writer.reply({ rootId, userName: '甲', userId: '2' })
  await first.write('只答一遍')
  expect(first.read().text).toBe('只答一遍')
  first.leave()
  await new Promise((done) => setTimeout(done, 20))
  const second = openWriter(place)
  // The reply target must be stored with the text. Without it, the restored words would be sent as
  // a new comment of their own.
  await vi.waitFor(() => expect(second.read()).toMatchObject({ text: '只答一遍', replyTo: { rootId } }))
  await second.writer.send()
  const [, lost, , repeated] = added()
  expect(repeated).toEqual(lost)
  second.leave()
  await new Promise((done) => setTimeout(done, 20))
  const third = openWriter(place)
  await new Promise((done) => setTimeout(done, 20))
  expect(third.read()).toMatchObject({ text: '', replyTo: undefined })
})

test('a like shows at once, is sent once, and is undone if it is refused', async () => {
  const { list, rows } = openWriter()
  await list.refresh()
  const comment = rows()[0]?.comment
  if (!comment) throw new Error('the sample has comments')
  const { liked, likeCount } = comment
  app.service.faults.add({ path: '/post/voteComment', times: 1, refuse: { code: 500 } })
  // Both calls start before any answer. The second one finds the id in `liking` and stops, since
  // another toggle would undo the first.
  const sending = [list.toggleLike(comment), list.toggleLike(comment)]
  // Checked before anything is awaited: the row changes at once, and the refusal later turns it
  // back.
  expect(rows()[0]?.comment.liked).toBe(!liked)
  await Promise.all(sending)
  expect(rows()[0]?.comment).toMatchObject({ liked, likeCount })
  expect(app.service.seen.filter(({ path }) => path === '/post/voteComment')).toHaveLength(1)
})

test('a like or a new comment notices that the comments were closed', async () => {
  const onClosed = vi.fn()
  const { list, rows, write, read } = openWriter(agent, { onClosed })
  await list.refresh()
  const opened = app.service.state.agents.get('10001')
  // Changes the service directly, so the list learns of it only from the refusal of its next
  // request.
  if (opened) opened.commentsClosed = true
  const comment = rows()[0]?.comment
  if (comment) await list.toggleLike(comment)
  expect(list.closed.get()).toBe(true)
  // The writer doesn't look at the list's `closed` state. The comment goes out, is refused, and
  // its text returns while `onClosed` is called.
  await write('还在吗')
  expect(onClosed).toHaveBeenCalledOnce()
  expect(read().text).toBe('还在吗')
})

test('pinning a comment unpins the other one, and the pinned comment comes first', async () => {
  await app.signIn('20001')
  const { list, rows } = openWriter()
  await list.refresh()
  // A page has ten comments, so row 12, used below, exists only after the second page is loaded.
  await list.loadMore()
  const pinned = () => rows().flatMap(({ comment }) => (comment.pinned ? comment.id : []))
  const [first, second] = [rows()[0]?.comment, rows()[12]?.comment]
  if (!first || !second) throw new Error('the sample has comments')
  await list.setPinned(first, true)
  await list.setPinned(second, true)
  // Checked before the refresh: `setPinned` itself removes the mark from the other rows. The order
  // changes only when the service sends the list again.
  expect(pinned()).toEqual([second.id])
  await list.refresh()
  expect(rows()[0]?.comment).toMatchObject({ id: second.id, pinned: true })
  await list.setPinned(second, false)
  expect(pinned()).toEqual([])
})

test('a comment deleted elsewhere disappears when the user acts on it, and its reply becomes a new comment', async () => {
  const onOutdated = vi.fn()
  const { list, rows, writer, write, read } = openWriter(agent, { onOutdated })
  await list.refresh()
  const [liked, deleted, answered] = rows().map(({ comment }) => comment)
  if (!liked || !deleted || !answered) throw new Error('the sample has comments')
  const elsewhere = openWriter().list
  // This list has its own rows, so the deletions leave the first list showing three comments that
  // no longer exist.
  await Promise.all([liked, deleted, answered].map((comment) => elsewhere.remove(comment)))
  const isThere = ({ id }: { id: string }) => rows().some(({ comment }) => comment.id === id)

  writer.reply({ rootId: liked.id, userName: '甲', userId: '20003' })
  await list.toggleLike(liked)
  // The refused like drops the row and publishes it in `removed`. The writer watches that and
  // gives up a reply to this comment, while the other failures below take different paths.
  expect([isThere(liked), read().replyTo]).toEqual([false, undefined])
  await list.remove(deleted)
  expect(isThere(deleted)).toBe(false)

  writer.reply({ rootId: answered.id, userName: '甲', userId: '20003' })
  await write('我也觉得')
  expect(read()).toMatchObject({ text: '我也觉得', replyTo: undefined })
  expect(onOutdated).toHaveBeenCalledOnce()
  // The reload after the failed reply isn't awaited by `send`, so the row may stay for a moment.
  await vi.waitFor(() => expect(isThere(answered)).toBe(false))
})

test('a notice opens the comments at its reply, or at the first page if the reply is gone', async () => {
  const all = openWriter()
  await all.list.refresh()
  await all.list.loadMore()
  await all.list.loadMore()
  // Taking the last long thread of three loaded pages makes it likely to test a start beyond the
  // first page.
  const root = all.rows().findLast(({ total }) => total > 3)
  if (!root) throw new Error('the sample has long threads')
  const [answer] = await answersOf(root.comment.id)
  const last = app.service.seen.length
  const { list, rows } = openWriter()
  expect(await list.openAt(answer ?? '')).toBe(true)
  const found = rows().find(({ comment }) => comment.id === root.comment.id)
  // The reply is the fifth, at offset 4. That is below the limit of 200, so loading starts at 0
  // and asks for 4 + 1 replies.
  expect(found).toMatchObject({ expanded: true, loaded: 5 })
  expect(rows()).not.toHaveLength(0)
  // Only the page that holds the comment is requested. The `ensure` at the end of `openAt` must
  // not load the list a second time.
  expect(app.service.seen.slice(last).filter(({ path }) => path === '/comment/getComment')).toHaveLength(1)

  const gone = openWriter()
  expect(await gone.list.openAt('1')).toBe(false)
  expect(gone.rows()).toHaveLength(10)
})

/**
 * Uses a list of its own, so the caller's rows stay as they are. Opening at a top-level comment
 * adds no replies, so one further batch is loaded and the last reply taken; the result is empty if
 * there is none.
 */
async function answersOf(id: string) {
  const { list, rows } = openWriter()
  await list.openAt(id)
  await list.loadMoreReplies(id)
  return (
    rows()
      .find(({ comment }) => comment.id === id)
      ?.replies.slice(-1)
      .map((reply) => reply.id) ?? []
  )
}
