/*
 * Serves the feed of posts and lets users write, like, vote on, hide and delete them. The posts
 * live in one map in the shared state; lists go through visibleTo, which filters and sorts them,
 * while routes for a single post go through find or, for the owner's actions, findOwn. These
 * helpers throw on refusal, so the code after them can rely on the post. Records are changed in
 * place and described afresh for the user who asks.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { describePost, isVisibleTo } from '../../shared/community/describePost'
import { isBlockBetween } from '../../world/makeWorld'
import type { Person, Post } from '../../world/records'

const MOST_OPTIONS = 8

export default function addPosts(service: Service) {
  const { get, post: declarePost, state, now } = service
  const once = answerOnce()

  /** Newest first. */
  const visibleTo = (user: Person, isWanted: (post: Post) => boolean = () => true) =>
    [...state.posts.values()]
      .filter(
        (post) => isVisibleTo(post, user.id) && isWanted(post) && !isBlockBetween(state.people, user.id, post.authorId),
      )
      .sort((one, other) => other.createdAt - one.createdAt)
  // A hidden post gets the same answer as a missing one, so the refusal doesn't reveal that it
  // exists.
  const find = (id: string, user: Person): Post => {
    const post = state.posts.get(id)
    if (!post || !isVisibleTo(post, user.id)) throw refuse(404, '该帖子不存在或已被删除')
    return post
  }
  const findOwn = (id: string, user: Person): Post => {
    const post = find(id, user)
    if (post.authorId !== user.id) throw refuse(403, '只能修改自己的帖子')
    return post
  }

  get('/post/getPostList', { query: { page: 'int', page_size: 'int' } }, ({ user, query: { page, page_size } }) => {
    // The common feed leaves out private posts, even the user's own.
    const posts = visibleTo(user, ({ isPrivate }) => !isPrivate)
    // Filtering keeps the order, so both the pinned posts and the rest stay sorted by time within
    // their part.
    const sorted = [...posts.filter(({ isPinned }) => isPinned), ...posts.filter(({ isPinned }) => !isPinned)]
    // "page" is the number of posts to skip, not the number of a page
    return sorted.slice(page, page + page_size).map((post) => describePost(service, post, user))
  })

  get('/post/getPostInfo', { query: { post_id: 'id' } }, ({ user, query }) =>
    describePost(service, find(query.post_id, user), user),
  )

  get(
    '/post/author-posts',
    { query: { author_id: 'id', page: 'int', page_size: 'int' } },
    ({ user, query: { author_id, page, page_size } }) =>
      visibleTo(user, ({ authorId }) => authorId === author_id)
        .slice((page - 1) * page_size, page * page_size)
        .map((post) => describePost(service, post, user)),
  )

  get(
    '/post/byAgent',
    { query: { model_id: 'id', page: 'int', size: 'int' } },
    ({ user, query: { model_id, page, size } }) => {
      const posts = visibleTo(user, ({ agentId, isPrivate }) => agentId === model_id && !isPrivate)
      // Pages count from 1 here, and total covers all matching posts, not only this page.
      const items = posts.slice((page - 1) * size, page * size).map((post) => describePost(service, post, user))
      return { items, total: posts.length }
    },
  )

  const body = {
    content: 'text?',
    content_url: 'text?',
    model_id: 'id?',
    content_type: 'text?',
    poll_question: 'text?',
    poll_options: 'list?',
    request_id: 'text',
  } as const
  declarePost('/post/createPost', { body }, ({ user, body: draft }) =>
    once(user, draft.request_id, () => {
      const { content = '', content_url, model_id, poll_question: question } = draft
      // Entries of the list may be of any type, so they become text before they are stored.
      const options = (draft.poll_options ?? []).map(String)
      // The schema leaves model_id optional so that its absence gets this code and message.
      if (!model_id) throw refuse(40061, '请先选择要推荐的智能体')
      const agent = state.agents.get(model_id)
      if (!agent || agent.status) throw refuse(40062, '')
      // A picture or a poll question is enough without text.
      if (!content.trim() && !content_url && !question) throw refuse(400, '写点什么吧')
      if (question && (options.length < 2 || options.length > MOST_OPTIONS)) throw refuse(400, '投票选项数量不对')
      // In a poll, counts runs parallel to options, one zero for each, and votes maps a user to
      // the index chosen. Keep the order of options fixed, since option ids are built from it.
      const post: Post = {
        id: state.nextId(),
        authorId: user.id,
        text: content,
        pictureUrl: content_url,
        agentId: model_id,
        poll: question ? { question, options, counts: options.map(() => 0), votes: new Map() } : undefined,
        likedBy: new Map(),
        likes: 0,
        comments: [],
        createdAt: now(),
      }
      state.posts.set(post.id, post)
      return { post_id: post.id, review_status: 'APPROVED' }
    }),
  )

  get('/post/votePost', { query: { post_id: 'id' } }, ({ user, query }) => {
    const post = find(query.post_id, user)
    // The delete takes back an existing like and tells whether there was one; likes is a number of
    // its own and must move along with likedBy.
    const isLiked = !post.likedBy.delete(user.id)
    if (isLiked) post.likedBy.set(user.id, now())
    post.likes += isLiked ? 1 : -1
    return { has_like: isLiked }
  })

  declarePost('/post/poll/vote', { body: { post_id: 'id', option_id: 'id' } }, ({ user, body: vote }) => {
    const post = find(vote.post_id, user)
    // An option id is the post's id and the option's index: the third option of post 500 is
    // "500-2". A post without a poll yields -1 and is refused below.
    const option = post.poll?.options.findIndex((_, index) => vote.option_id === `${post.id}-${index}`) ?? -1
    if (!post.poll || option < 0) throw refuse(404, '投票不存在')
    if (post.poll.hasEnded) throw refuse(409, '投票已经结束了')
    // A vote is final: there is no way here to change or withdraw it.
    if (post.poll.votes.has(user.id)) throw refuse(409, '你已经投过票了')
    post.poll.votes.set(user.id, option)
    post.poll.counts[option] = (post.poll.counts[option] ?? 0) + 1
    return { poll: describePost(service, post, user).poll }
  })

  declarePost('/post/visibility', { body: { post_id: 'id', visibility: 'text' } }, ({ user, body: wanted }) => {
    // Any text other than PRIVATE makes the post public again.
    findOwn(wanted.post_id, user).isPrivate = wanted.visibility === 'PRIVATE'
  })

  declarePost('/post/deletePost', { query: { post_id: 'id' } }, ({ user, query }) => {
    // The lookup throws before anything is deleted if the post is missing or belongs to somebody
    // else.
    state.posts.delete(findOwn(query.post_id, user).id)
  })
}
