/*
 * Works out notices on each request from the comments and likes themselves instead of storing
 * them. commentsFor picks the comments that concern a user and describe turns them into answers,
 * while likesFor gathers likes on posts, comments and agents. What is kept between requests is the
 * set of read marks, which the two read routes fill and describe consults.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../../server'
import { commentBoard, type PlacedComment, visibleTo } from '../../shared/commentBoard'
import { describeFrame } from '../../shared/describeFrame'
import { titleFields } from '../../shared/describeTitle'
import type { Person } from '../../world/records'

const LIKES_PER_PAGE = 20

/** Notices about comments, replies and likes. */
export default function addCommentNotices(service: Service) {
  const { get, post, state } = service
  const board = commentBoard(service)
  /** The notices that were read, by user and comment, because a comment can notify two users. */
  const read = new Set<string>()
  // older notices count as read
  const newSince = service.now() - 86_400_000

  /** Comments by others, newest first. */
  const commentsFor = (user: Person): PlacedComment[] =>
    board
      .all()
      .filter(({ comment, parent, target }) => {
        // answersUserId wins over the author of the parent: a reply below B's comment that names C
        // is an answer to C, not to B. With neither of them the left side is undefined and matches
        // no user.
        const isAnswer = (comment.answersUserId ?? parent?.authorId) === user.id
        // Own comments never notify their author, and visibleTo, given just this comment, decides
        // whether the user may see it.
        const isSeen = comment.authorId !== user.id && visibleTo(user, [comment]).length > 0
        return isSeen && (isAnswer || target.authorId === user.id)
      })
      .sort((one, other) => other.comment.createdAt - one.comment.createdAt)

  // The type is 1 for a comment and 2 for an answer, or 5 and 6 if the target is an article. A
  // comment is read if it was written more than a day before these routes were added, or if its
  // key is in the read set.
  const describe = ({ comment, parent, target }: PlacedComment, user: Person) => {
    const writer = state.people.get(comment.authorId)
    const isAnswer = (comment.answersUserId ?? parent?.authorId) === user.id
    return {
      id: comment.id,
      type: (target.type === 'article' ? 5 : 1) + (isAnswer ? 1 : 0),
      user_id: comment.authorId,
      user_name: writer?.name,
      user_deleted: !writer,
      avatar_url: writer?.avatarUrl,
      ...describeFrame(writer),
      ...titleFields(writer),
      content: comment.text,
      comment_id: comment.id,
      parent_comment_id: parent?.id ?? null,
      source_title: target.title,
      target_id: target.id,
      target_type: target.type,
      create_time: writeChinaTime(comment.createdAt),
      has_read: comment.createdAt < newSince || read.has(`${user.id} ${comment.id}`),
    }
  }

  get('/user/getCommentNotice', ({ user }) => commentsFor(user).map((placed) => describe(placed, user)))

  get('/user/getCommentNoticePage', { query: { page: 'int', page_size: 'int' } }, ({ user, query }) => {
    const all = commentsFor(user)
    const start = query.page * query.page_size
    return {
      list: all.slice(start, start + query.page_size).map((placed) => describe(placed, user)),
      total: all.length,
      page_size: query.page_size,
    }
  })

  post('/user/readCommentNotice', { query: { id: 'id' } }, ({ user, query }) => {
    read.add(`${user.id} ${query.id}`)
  })

  post('/user/readAllCommentNotice', ({ user }) => {
    // Marks what concerns the user at this moment. A comment written later has no key yet and so
    // starts unread.
    for (const { comment } of commentsFor(user)) read.add(`${user.id} ${comment.id}`)
  })

  // Brings three kinds of likes into one shape so that they can be sorted together, latest first.
  // For a like on a comment, the id is that of the target below which the comment stands. The
  // user's own likes and those of blocked people are dropped here, before the route cuts its page,
  // so they use up no places.
  const likesFor = (user: Person) => {
    const ofPosts = [...state.posts.values()]
      .filter(({ authorId }) => authorId === user.id)
      .flatMap(({ id, text, likedBy }) => [...likedBy].map(([liker, at]) => ({ liker, at, type: 2, id, text })))
    const ofComments = board
      .all()
      .filter(({ comment }) => comment.authorId === user.id)
      .flatMap(({ comment: { text, likedBy }, target }) =>
        [...likedBy].map(([liker, at]) => ({
          liker,
          at,
          type: target.type === 'article' ? 5 : 4,
          id: target.id,
          targetType: target.type,
          text,
        })),
      )
    const ofAgents = [...state.agents.values()]
      .filter(({ authorId }) => authorId === user.id)
      .flatMap(({ id, name, likedBy }) => [...likedBy].map(([liker, at]) => ({ liker, at, type: 1, id, text: name })))
    return [...ofPosts, ...ofComments, ...ofAgents]
      .filter(({ liker }) => liker !== user.id && !user.blocked.has(liker))
      .sort((a, b) => b.at - a.at)
  }
  // likesFor gives the types 1, 2, 4 and 5. A type added there needs a text here, or its content
  // would be undefined.
  const ACTIONS: Record<number, string> = {
    1: '喜欢了你的智能体',
    2: '赞了你的帖子',
    4: '赞了你的评论',
    5: '赞了你的评论',
  }

  // "page" is the number of notices to skip, not the number of a page
  get('/notice/getLikeNotice', { query: { page: 'int' } }, ({ user, query: { page } }) =>
    likesFor(user)
      .slice(page, page + LIKES_PER_PAGE)
      .map((like) => {
        const liker = state.people.get(like.liker)
        return {
          id: `${like.type}-${like.id}-${like.liker}-${like.at}`,
          type: like.type,
          user_id: like.liker,
          user_name: liker?.name,
          user_deleted: !liker,
          avatar_url: liker?.avatarUrl,
          ...describeFrame(liker),
          ...titleFields(liker),
          content: ACTIONS[like.type],
          detail: like.text,
          create_time: writeChinaTime(like.at),
          target_id: like.id,
          target_type: 'targetType' in like ? like.targetType : null,
          target_available: true,
          has_read: true,
        }
      }),
  )
}
