/*
 * Tests the parsers, the post lists, polls, likes and the requests behind them against a test
 * service. The tests change the service's data directly, act through the same functions as the
 * app, and then check the lists' state or the requests that the service has seen. Some of them
 * sign in as another user to check what is cleared or hidden.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { newlyBlocked } from '@/shared/people/blocked'
import { userProfile } from '@/shared/people/userProfile'
import { deletePost, fetchPost, setPostVisibility } from './api'
import { pollVotes } from './polls'
import { parsePostAgent, parsePostDetail, parsePostList, parsePostPoll } from './post'
import { postLikes } from './postLikes'
import { communityFeed, loadPost, removePost, updatePost } from './postLists'
import { createUserPosts } from './UserPostsPage'

const app = runTestService()

/**
 * `createUserPosts` needs nothing but `onClose` from a page. This one accepts a listener and never
 * calls it, so the lists stay open for the whole test.
 */
const page = { onClose: () => () => {} }

test('posts are read from incomplete records, and only records without an id are left out', () => {
  const [post, ...rest] = parsePostList([
    7,
    { content: 'no id' },
    {
      post_id: 5,
      author_name: '  ',
      author_deleted: 1,
      pinned_at: '2020-01-01',
      visibility: 'private',
      review_status: ' pending_review ',
      post_like_count: '12',
      post_comment_count: 1.5,
      agent: { model_id: 'null' },
      poll: { poll_id: 1, options: [{ option_text: 'no id' }] },
    },
  ])
  // The number isn't a record and the second entry has no id, so one post is left of three
  // entries.
  expect(rest).toEqual([])
  // The text '12' is read as a count, but 1.5 isn't a whole number and becomes 0. An agent with
  // the id 'null' and a poll whose only option lacks an id are dropped, while the post itself
  // stays.
  expect(post).toMatchObject({
    postId: '5',
    authorName: '神秘旅客',
    authorDeleted: true,
    pinned: true,
    private: true,
    reviewStatus: 'PENDING_REVIEW',
    likeCount: 12,
    commentCount: 0,
    agent: undefined,
    poll: undefined,
  })
  // An agent without an `available` field counts as available.
  expect(parsePostAgent({ model_id: 1, card_type: 'game', intro: '<p>你 \n 好</p>' })).toMatchObject({
    name: '智能体',
    cardType: 'GAME',
    intro: '你 好',
    available: true,
  })
  // Only the boolean true means that the user has voted, so the text 'true' doesn't.
  expect(parsePostPoll({ poll_id: 1, options: [{ option_id: 2 }], voted: 'true' })?.voted).toBe(false)
})

test('the details of a post only need an id, and other missing fields get defaults', () => {
  // The empty `image_url` leads on to the first of `images`, and `likes` stands in for the missing
  // `post_like_count`. Unlike in lists, the text '1' marks the author as deleted here.
  const detail = parsePostDetail({ post_id: 'p', image_url: '', images: ['a.jpg'], likes: 3, author_deleted: '1' })
  expect(detail).toMatchObject({ contentUrl: 'a.jpg', likeCount: 3, authorName: '已注销用户', isSelf: false })
  // The name alone is enough to recognise a deleted author.
  expect(parsePostDetail({ post_id: 'p', author_name: '已注销用户' })?.authorDeleted).toBe(true)
  expect(parsePostDetail({ post_like_count: 3 })).toBeUndefined()
})

test('the feed loads ten posts at a time, two taps vote once, and nothing is left for the next user', async () => {
  await communityFeed.refresh()
  await communityFeed.loadMore()
  const asked = app.service.seen.filter(({ path }) => path === '/post/getPostList')
  // The second page skips the ten posts of the first.
  expect(asked.map(({ query }) => query.page)).toEqual(['0', '10'])
  const voted = communityFeed.state.get().items.find(({ poll }) => poll)
  const option = voted?.poll?.options[1]?.optionId ?? ''
  // Both calls start before an answer can arrive. The second finds `voting` set and returns, so
  // the service sees a single vote.
  await Promise.all([pollVotes.vote(voted?.postId ?? '', option), pollVotes.vote(voted?.postId ?? '', option)])
  expect(app.service.seen.filter(({ path }) => path === '/post/poll/vote')).toHaveLength(1)
  const vote = { voted: true, myOptionId: option }
  expect(pollVotes.state.get().get(voted?.postId ?? '')?.poll).toMatchObject(vote)
  await communityFeed.refresh()
  // After the refresh, the feed's own record contains the vote too, so it doesn't depend on
  // `pollVotes` any more.
  expect(communityFeed.state.get().items.find(({ postId }) => postId === voted?.postId)?.poll).toMatchObject(vote)
  // Signing in as someone else must empty both the votes and the feed.
  await app.signIn('13800000006')
  expect(pollVotes.state.get().size).toBe(0)
  expect(communityFeed.state.get().items).toEqual([])
})

test('a private post is only shown to its author', async () => {
  const own = [...app.service.state.posts.values()].find(({ authorId }) => authorId === '20001')
  if (own) own.isPrivate = true
  const readOwn = async () => {
    const posts = createUserPosts(page, '20001')
    await posts.refresh()
    return posts.state.get().items.filter((post) => post.private).length
  }
  // Both readings ask for the same author, so only the signed-in user makes the difference between
  // 1 and 0.
  expect(await readOwn()).toBe(1)
  await app.signIn('13800000006')
  expect(await readOwn()).toBe(0)
})

test("the user's new name is shown on their posts in lists that were loaded before", async () => {
  const [sample, other] = app.service.state.posts.values()
  const user = app.service.state.people.get('20001')
  if (!sample || !other || !user) throw new Error('the sample has posts and people')
  // The first post is given to the signed-in user, so that the feed contains one of their posts
  // next to someone else's.
  sample.authorId = user.id
  await userProfile.refresh()
  await communityFeed.refresh()
  const nameOn = ({ id }: typeof sample) =>
    communityFeed.state.get().items.find(({ postId }) => postId === id)?.authorName
  const [before, others] = [nameOn(sample), nameOn(other)]
  user.name = '新名字'
  // Only the profile is loaded again, not the feed, so the new name has to reach the posts that
  // are already in the list.
  await userProfile.refresh()
  expect([before, nameOn(sample), nameOn(other)]).toEqual([expect.any(String), '新名字', others])
  expect(others).not.toBe('新名字')
})

test('hiding or deleting a post updates all loaded lists, even beyond their first page', async () => {
  const [sample] = app.service.state.posts.values()
  if (!sample) throw new Error('the sample has posts')
  // With 25 more posts, both lists have a second page.
  for (let place = 0; place < 25; place++)
    app.service.state.posts.set(`own${place}`, { ...sample, id: `own${place}`, authorId: '20001', isPrivate: false })
  const own = createUserPosts(page, '20001')
  for (const list of [own, communityFeed]) {
    await list.refresh()
    await list.loadMore()
  }
  const find = (list: typeof own, id: string) => list.state.get().items.find(({ postId }) => postId === id)
  // Picks two posts from position 12 onwards, so beyond the first ten, that the feed has loaded as
  // well.
  const [hidden = '', deleted = ''] = own.state
    .get()
    .items.slice(12)
    .flatMap(({ postId }) => (find(communityFeed, postId) ? [postId] : []))
  updatePost(hidden, { private: true })
  removePost(deleted)
  // The hidden post stays in the author's list, which has `showsHidden`, and leaves the feed. The
  // deleted one leaves both.
  expect([find(own, hidden)?.private, find(communityFeed, hidden)]).toEqual([true, undefined])
  expect([find(own, deleted), find(communityFeed, deleted)]).toEqual([undefined, undefined])
})

test('opening a deleted post removes it from the feed, and voting in an ended poll marks it as closed', async () => {
  await communityFeed.refresh()
  const { posts } = app.service.state
  const find = (id: string) => communityFeed.state.get().items.find(({ postId }) => postId === id)
  const [gone = '', ...others] = communityFeed.state.get().items.flatMap(({ postId, poll }) => (poll ? [] : [postId]))
  // The post vanishes at the service only, so the feed still holds it until `loadPost` fails.
  posts.delete(gone)
  await expect(loadPost(gone)).rejects.toThrow('不存在')
  // The next post must still be there, which shows that the feed wasn't just emptied.
  expect([find(gone), find(others[0] ?? '')?.postId]).toEqual([undefined, others[0]])

  const voted = [...posts.values()].find(({ poll, isPrivate }) => poll && !isPrivate)
  if (!voted?.poll) throw new Error('the sample has polls')
  // The poll ends at the service while the loaded feed still shows it as open.
  voted.poll.hasEnded = true
  await pollVotes.vote(voted.id, `${voted.id}-0`)
  // This reads the feed instead of `pollVotes`, so the renewed post must have arrived in the list.
  expect(find(voted.id)?.poll).toMatchObject({ closed: true, voted: false })
})

test('voting, liking, hiding and deleting succeed if only the answers get lost', async () => {
  const posts = [...app.service.state.posts.values()]
  const { id = '' } = posts.find(({ poll, isPrivate }) => poll && !isPrivate) ?? {}
  // With `loseAnswer` the request takes effect, but the caller sees a failure. `times: 1` lets the
  // following requests through.
  app.service.faults.add({ path: '/post/poll/vote', times: 1, loseAnswer: true })
  await pollVotes.vote(id, `${id}-0`)
  // The vote is recovered by loading the post again, not by voting twice.
  expect(pollVotes.state.get().get(id)).toMatchObject({ voting: false, poll: { voted: true, myOptionId: `${id}-0` } })

  const own = posts.find(({ authorId }) => authorId === '20001')?.id ?? ''
  app.service.faults.add({ path: '/post/visibility', times: 1, loseAnswer: true })
  await setPostVisibility(own, 'PRIVATE')
  expect(app.service.state.posts.get(own)?.isPrivate).toBe(true)
  app.service.faults.add({ path: '/post/votePost', times: 1, loseAnswer: true })
  await postLikes.change(id, true)
  // A like is a toggle, so a blind repetition would have removed it. The post is fetched again to
  // see what the service has stored.
  expect((await fetchPost(id)).liked).toBe(true)
  app.service.faults.add({ path: '/post/deletePost', times: 1, loseAnswer: true })
  await deletePost(own)
  expect(app.service.state.posts.has(own)).toBe(false)
})

test('the posts of a user disappear from the feed when that user is blocked', async () => {
  await communityFeed.refresh()
  const findAuthors = () => communityFeed.state.get().items.map(({ authorId }) => authorId)
  const [first = ''] = findAuthors()
  // Announces the block without a refresh, so the loaded list itself has to drop the posts.
  newlyBlocked.set({ userId: first })
  expect(findAuthors()).not.toContain(first)
  // Posts of other authors must remain, as an empty feed would also pass the check above.
  expect(findAuthors().length).toBeGreaterThan(0)
})
