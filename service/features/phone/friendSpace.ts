/*
 * Serves a feed of posts in which agents like and comment on what the user writes. Routes look a
 * post up with `find`, change it in place and describe it through `seenBy`, which drops likes and
 * comments the user may not see. Publishing and commenting answer at once and leave the agents'
 * part to timers, so a client sees those reactions only when it fetches the post again. The timers
 * hold the post object itself and still write to it if it has been deleted meanwhile.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { answerOnce } from '../../shared/answerOnce'
import { dropNarration } from '../../shared/replyStyles'
import { isAgent, openSpace, type SpaceNote, type SpacePost, type Writer } from '../../shared/spaceBoard'
import type { Person } from '../../world/records'

/** When friends react to a new post, and whether they comment on it or only like it. */
const REACTIONS: readonly [seconds: number, speaks: boolean][] = [
  [2.5, false],
  [4, true],
  [8, true],
  [13, false],
]

/** How long an agent thinks about a comment, in milliseconds. */
const ANSWERED_AFTER = 3000

/** Posts in the phone's messenger. Users have different friends there, so they don't see each other's posts. */
export default function addFriendSpace({ get, post: declarePost, state, now }: Service) {
  const once = answerOnce()
  const speech = agentWords({ state, now })
  const { phone } = state
  const spaceOf = (user: Person) => openSpace(user, state, now)
  // Refuses an unknown id with 404, so callers can use the result without checking it.
  const find = (user: Person, id: string): SpacePost => {
    const post = spaceOf(user).find((one) => one.id === id)
    if (!post) throw refuse(404, '动态不存在或已被删除')
    return post
  }

  // The role becomes the prefix of each key: 'liker' gives `liker_type`, `liker_id`, `liker_name`
  // and `liker_avatar_url`. The type is 1 for an agent and 0 for a user.
  const describeWriter = (writer: Writer, role: string, user: Person) => ({
    [`${role}_type`]: isAgent(writer) ? 1 : 0,
    [`${role}_id`]: writer.id,
    [`${role}_name`]: phone.nameFor(user.id, writer),
    [`${role}_avatar_url`]: writer.avatarUrl,
  })
  const describeComment = ({ id, author, text, replyTo, createdAt }: SpaceNote, user: Person) => ({
    comment_id: id,
    ...describeWriter(author, 'commenter', user),
    content: text,
    reply_to_id: replyTo?.id,
    reply_to_name: replyTo && phone.nameFor(user.id, replyTo),
    create_time: writeChinaTime(createdAt),
  })
  const friendsOf = (user: Person) => new Set<Writer>(phone.friendsOf(user.id).map(({ agent }) => agent))
  /** Users only see likes and comments of their own friends, of the post's author and of themselves. */
  const seenBy = (user: Person, { author, likes, comments }: SpacePost) => {
    // `friendsOf` builds a new Set on each call, so adding to it here doesn't make anybody a
    // friend. The post's author is added because an agent's posts can be read without being its
    // friend.
    const known = friendsOf(user).add(user).add(author)
    // A comment needs both ends to be known: one by a friend that replies to a stranger is hidden
    // too, as its description would name the stranger.
    return {
      likes: likes.filter((writer) => known.has(writer)),
      comments: comments.filter(({ author, replyTo }) => known.has(author) && (!replyTo || known.has(replyTo))),
    }
  }
  // The default for the last parameter is worked out from the first two. Both counts are taken
  // from the filtered lists, so they agree with the entries that are sent along.
  const describe = (post: SpacePost, user: Person, { likes, comments } = seenBy(user, post)) => ({
    dynamic_id: post.id,
    ...describeWriter(post.author, 'author', user),
    author_role: isAgent(post.author) ? '智能体好友' : '我',
    content: post.text,
    location: post.location,
    images: post.images,
    create_time: writeChinaTime(post.createdAt),
    is_mine: post.author === user,
    has_liked: post.likes.includes(user),
    like_count: likes.length,
    comment_count: comments.length,
    likes: likes.map((writer) => describeWriter(writer, 'liker', user)),
    comments: comments.map((comment) => describeComment(comment, user)),
  })

  const paging = { page: 'int', page_size: 'int' } as const
  // Pages count from 1: page 2 of size 10 is slice(10, 20), and a page past the end is empty.
  // `filter` comes before `sort` because sort works in place and would otherwise reorder the board
  // itself.
  const list = (user: Person, page: number, size: number, isWanted: (author: Writer) => boolean) =>
    spaceOf(user)
      .filter(({ author }) => isWanted(author))
      .sort((one, other) => other.createdAt - one.createdAt)
      .slice((page - 1) * size, page * size)
      .map((post) => describe(post, user))
  get('/deziv/dynamic/list', { query: paging }, ({ user, query: { page, page_size } }) => {
    const friends = friendsOf(user)
    return list(user, page, page_size, (author) => author === user || friends.has(author))
  })
  // Selects by author id alone, without asking for friendship, unlike the main list.
  get('/deziv/dynamic/agent', { query: { model_id: 'id', ...paging } }, ({ user, query }) =>
    list(user, query.page, query.page_size, ({ id }) => id === query.model_id),
  )

  const about = { query: { dynamic_id: 'id' } } as const
  get('/deziv/dynamic/detail', about, ({ user, query }) => describe(find(user, query.dynamic_id), user))
  get('/deziv/dynamic/like', about, ({ user, query }) => {
    const post = find(user, query.dynamic_id)
    // Each call toggles the like, and the answer is the new state: true after liking, false after
    // taking it back. Repeating a request therefore undoes it.
    const isLiked = !post.likes.includes(user)
    post.likes = isLiked ? [...post.likes, user] : post.likes.filter((writer) => writer !== user)
    return isLiked
  })
  declarePost('/deziv/dynamic/delete', about, ({ user, query }) => {
    const post = find(user, query.dynamic_id)
    if (post.author !== user) throw refuse(403, '只能删除自己的动态')
    // `indexOf` compares by identity, so it needs the very object that `find` took from this list.
    // An index of -1 would make splice remove the last post.
    spaceOf(user).splice(spaceOf(user).indexOf(post), 1)
    return true
  })

  /** The author of the post answers, or the agent whose comment the user has replied to. */
  function answerComment(user: Person, post: SpacePost, { text: heard, replyTo = post.author }: SpaceNote) {
    // Without a reply target the default is the post's author. On the user's own post that is the
    // user, so a plain comment there gets no answer, while a reply to an agent's comment does.
    if (!isAgent(replyTo)) return
    const answer = () => {
      // Collected when the timer fires, not when it is set, so it includes what this agent has
      // commented during the wait.
      const talk = post.comments.flatMap(({ author, text }) => (author === replyTo ? { from: author.id, text } : []))
      const text = dropNarration(speech.say(user, replyTo, talk, { heard }))
      post.comments.push({ id: state.nextId(), author: replyTo, text, replyTo: user, createdAt: now() })
    }
    // `unref` lets the process exit while an answer is still pending; that answer is then lost.
    setTimeout(answer, ANSWERED_AFTER).unref()
  }

  const comment = {
    request_id: 'text',
    dynamic_id: 'id',
    content: 'text',
    reply_to_id: 'any?',
    reply_to_name: 'any?',
  } as const
  declarePost('/deziv/dynamic/comment', { body: comment }, ({ user, body }) =>
    once(user, body.request_id, () => {
      if (!body.content.trim()) throw refuse(400, '写点什么吧', { wrong: 'an empty comment' })
      const post = find(user, body.dynamic_id)
      // A missing id becomes the string 'undefined'. If no comment has the given id, `replyTo`
      // stays undefined and the comment counts as one on the post itself, without a refusal.
      const replyTo = post.comments.find(({ id }) => id === String(body.reply_to_id))?.author
      const added: SpaceNote = { id: state.nextId(), author: user, text: body.content, replyTo, createdAt: now() }
      post.comments.push(added)
      answerComment(user, post, added)
      return describeComment(added, user)
    }),
  )

  const draft = { content: 'text', images: 'list', visibleAgentIds: 'list?' } as const
  declarePost('/deziv/dynamic/publish', { body: draft }, ({ user, body: { content, images, visibleAgentIds } }) => {
    // Images alone are enough for a post, but blank text alone is not.
    if (!content.trim() && images.length === 0) throw refuse(400, '写点什么吧', { wrong: 'an empty post' })
    const post: SpacePost = {
      id: state.nextId(),
      author: user,
      text: content,
      location: '',
      images: images.map(String),
      likes: [],
      comments: [],
      createdAt: now(),
    }
    spaceOf(user).push(post)
    // A missing `visibleAgentIds` lets all friends react. An empty list is truthy, so it lets none
    // react.
    const readers = phone
      .friendsOf(user.id)
      .map(({ agent }) => agent)
      .filter(({ id }) => !visibleAgentIds || visibleAgentIds.includes(id))
    // Friends are paired with reactions by position, so at most four react. With two friends, the
    // first likes the post after 2.5 seconds, the second likes and comments after 4, and the loop
    // ends at the third place.
    for (const [place, [seconds, speaks]] of REACTIONS.entries()) {
      const agent = readers[place]
      if (!agent) break
      const react = () => {
        // Reads the likes as the timer fires, so those added since publishing are kept.
        post.likes = [...post.likes, agent]
        if (!speaks) return
        const others = post.comments.map(({ text }) => ({ from: agent.id, text }))
        // A post without words must have an image, as the check above refuses it otherwise.
        const occasion = content.trim() ? undefined : 'picture'
        const text = speech.say(user, agent, others, { heard: content, occasion, form: 'comment' })
        post.comments.push({ id: state.nextId(), author: agent, text, createdAt: now() })
      }
      setTimeout(react, seconds * 1000).unref()
    }
    return describe(post, user)
  })
}
