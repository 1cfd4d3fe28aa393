/*
 * Checks paging, replying, deleting and sending through the holder, without drawing a component.
 * Loading waits 600 ms and sending 500 ms, so the tests run on fake timers and advance them by
 * those amounts before they look at the state.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { formatLikeCount } from './SamplePostCard'
import { sampleCommentPage } from './sampleComments'
import { createSamplePost } from './samplePost'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('the sample post has four pages of comments, which are always the same', async () => {
  const { comments } = createSamplePost()
  // Six rounds for four pages: the last two must add nothing.
  for (let page = 0; page < 6; page++) {
    void (page === 0 ? comments.refresh() : comments.loadMore())
    await vi.advanceTimersByTimeAsync(600)
  }
  expect(comments.state.get()).toMatchObject({ hasMore: false, items: { length: 60 } })
  // The ids would match without a seeded generator too; replyCount is what is drawn from it.
  const ids = (page: number) => sampleCommentPage(page).map(({ id, replyCount }) => [id, replyCount])
  expect(ids(2)).toEqual(ids(2))
})

test('a reply is added to its comment, which expands, and deleting the reply restores the count', async () => {
  const post = createSamplePost()
  void post.comments.refresh()
  await vi.advanceTimersByTimeAsync(600)
  const [, second] = post.comments.state.get().items
  if (!second) throw new Error('there are comments')
  post.reply({ commentId: second.id, nickname: '回复用户0' })
  post.write(' 好 ')
  void post.send()
  // This second call finds sending set and returns, so replyCount rises by 1 and not by 2.
  void post.send()
  await vi.advanceTimersByTimeAsync(500)
  // Read anew each time, because an edit replaces the comment and leaves second with its old
  // values.
  const now = () => post.comments.state.get().items[1]
  expect(now()).toMatchObject({ expanded: true, replyCount: second.replyCount + 1 })
  const answer = now()?.replies.at(-1)
  expect(answer).toMatchObject({ text: '好', replyToName: '回复用户0' })
  expect(post.state.get()).toMatchObject({ text: '', replyTo: undefined, sending: false })
  if (answer) await post.remove(answer)
  expect(now()?.replyCount).toBe(second.replyCount)
})

test('text that is typed while a comment is being sent is kept', async () => {
  const post = createSamplePost()
  post.write('第一条')
  const sending = post.send()
  // Written after send has emptied the draft but before it has finished.
  post.write('下一条')
  await vi.advanceTimersByTimeAsync(500)
  await sending
  expect(post.state.get()).toMatchObject({ text: '下一条', sending: false })
  expect(post.comments.state.get().items[0]?.text).toBe('第一条')
})

test('large like counts are shown in thousands and ten thousands', () => {
  expect([999, 1000, 12_345].map(formatLikeCount)).toEqual(['999', '1.0k', '1.2万'])
})
