/*
 * Reads, writes, removes, pins and likes comments, and decides who may write them. The comment
 * board turns the ids in a request into a target, a comment and its parent; the routes then change
 * those records in place and let the board describe them for the user who asks. Top-level comments
 * live in the target's list and replies in their parent's, so a change has to pick the right list
 * first. Closed comments refuse new ones, pins and likes, while reading and deleting skip that
 * check.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { type CommentTarget, commentBoard, readComments, visibleTo } from '../../shared/commentBoard'
import type { Comment, Person } from '../../world/records'

const SHOWN_REPLIES = 3

/** Comments on posts, agents and stories. */
export default function addComments(service: Service) {
  const { get, post, state, now } = service
  const board = commentBoard(service)
  const once = answerOnce()

  const mustBeOpen = ({ isClosed }: CommentTarget) => {
    if (isClosed) throw refuse(40350, '作者已关闭评论区')
  }
  // Only agents can limit comments to friends. A friend is somebody who follows the author and is
  // followed back; following in one direction isn't enough. The author may always comment.
  const mayComment = ({ type, id, authorId }: CommentTarget, user: Person) => {
    const isForFriends = type === 'model' && state.agents.get(id)?.commentsForFriends
    const isFriend = user.follows.has(authorId) && state.people.get(authorId)?.follows.has(user.id)
    return !isForFriends || user.id === authorId || isFriend
  }

  const place = { targetType: 'text', targetId: 'id', page_size: 'int' } as const
  get('/comment/getComment', { query: { ...place, page: 'int' } }, ({ user, query }) => {
    const target = board.target(query.targetType, query.targetId, user)
    // Pages count from 1 here: page 2 with a size of 10 starts at index 10.
    const start = (query.page - 1) * query.page_size
    return readComments(target, user)
      .slice(start, start + query.page_size)
      .map((comment) => {
        // Replies are filtered before they are cut and counted, so totalReplies covers what this
        // user can see and not just the few sent along.
        const replies = visibleTo(user, comment.replies)
        return {
          parentComment: board.describe({ comment, target }, user),
          replies: replies
            .slice(0, SHOWN_REPLIES)
            .map((reply) => board.describe({ comment: reply, parent: comment, target }, user)),
          totalReplies: replies.length,
        }
      })
  })

  // "page" is the number of replies to skip, not the number of a page
  get(
    '/comment/getSonComment',
    { query: { parent_id: 'id', page: 'int', page_size: 'int' } },
    ({ user, query: { parent_id, page, page_size } }) => {
      const { comment: parent, target } = board.comment(parent_id, user)
      return visibleTo(user, parent.replies)
        .slice(page, page + page_size)
        .map((comment) => board.describe({ comment, parent, target }, user))
    },
  )

  get('/comment/locate', { query: { ...place, commentId: 'id' } }, ({ user, query }) => {
    board.target(query.targetType, query.targetId, user)
    const found = board.all().find(({ comment }) => comment.id === query.commentId)
    if (found?.target.id !== query.targetId) return { found: false }
    // A reply is reached through its top-level comment, so the page is that of the root. A root at
    // index 23 with a page size of 10 is on page 3, as getComment counts. The offset is a number
    // of replies to skip, which fits getSonComment.
    const root = found.parent ?? found.comment
    return {
      found: true,
      comment_id: found.comment.id,
      root_comment_id: root.id,
      parent_page: Math.floor(readComments(found.target, user).indexOf(root) / query.page_size) + 1,
      reply_offset: found.parent ? visibleTo(user, found.parent.replies).indexOf(found.comment) : 0,
    }
  })

  const body = {
    content: 'text?',
    content_url: 'text?',
    type: 'int',
    target_id: 'id',
    target_type: 'text',
    parent_id: 'id',
    reply_id: 'text?',
    reply_comment_id: 'text?',
    notice_type: 'int',
    shared_messages: 'list?',
    share_background_url: 'text?',
    request_id: 'text',
  } as const
  post('/comment/addComment', { body }, ({ user, body: sent }) => {
    const target = board.target(sent.target_type, sent.target_id, user)
    mustBeOpen(target)
    if (!mayComment(target, user)) throw refuse(42840, '作者设置了仅互相关注的用户可以评论')
    const { content: text = '', content_url: pictureUrl, shared_messages: sharedMessages } = sent
    // A picture or shared messages can stand without text; text of spaces alone counts as empty.
    if (!text.trim() && !pictureUrl && !sharedMessages?.length) throw refuse(400, '评论不能为空')
    // A parent_id of '0' marks a top-level comment. Any other id is looked up before the comment
    // is made.
    const parent = sent.parent_id === '0' ? undefined : board.comment(sent.parent_id, user).comment
    const comment = once(user, sent.request_id, () => {
      // The person answered is kept only if reply_comment_id came along; a reply_id alone is
      // dropped. A comment that is pending because of its wording is stored like the others.
      const made: Comment = {
        id: state.nextId(),
        authorId: user.id,
        text,
        pictureUrl,
        createdAt: now(),
        likedBy: new Map(),
        replies: [],
        answersUserId: sent.reply_comment_id ? sent.reply_id : undefined,
        isPending: text.includes('加微信'),
        sharedMessages,
        shareBackgroundUrl: sent.share_background_url,
      }
      // Where the comment is put decides what it is: in a parent's list it is a reply, otherwise
      // it stands on its own.
      const comments = parent?.replies ?? target.comments
      comments.push(made)
      return made
    })
    return { comment: board.describe({ comment, parent, target }, user) }
  })

  post('/comment/deleteComment', { query: { comment_id: 'id' } }, ({ user, query }) => {
    const { comment, parent, target } = board.comment(query.comment_id, user)
    // Besides the writer, the author of the post, agent or story may remove a comment.
    if (comment.authorId !== user.id && target.authorId !== user.id) throw refuse(403, '不能删除别人的评论')
    // The index has to come from the list that holds the comment; in another list indexOf would
    // give -1, and splice would remove the last entry there.
    const comments = parent?.replies ?? target.comments
    comments.splice(comments.indexOf(comment), 1)
  })

  const pin = (isPinned: boolean) => (user: Person, id: string) => {
    const { comment, target } = board.comment(id, user)
    mustBeOpen(target)
    if (target.authorId !== user.id) throw refuse(403, '只有作者可以置顶')
    // Going through the whole list keeps at most one comment pinned, because pinning one releases
    // the others. Unpinning clears every pin on the target, whichever comment was named.
    for (const other of target.comments) other.isPinned = isPinned && other === comment
  }
  post('/comment/pinComment', { query: { comment_id: 'id' } }, ({ user, query }) => pin(true)(user, query.comment_id))
  post('/comment/unpinComment', { query: { comment_id: 'id' } }, ({ user, query }) =>
    pin(false)(user, query.comment_id),
  )

  const vote = { comment_id: 'id', target_id: 'id', type: 'int' } as const
  post('/post/voteComment', { query: vote }, ({ user, query }) => {
    const { comment, target } = board.comment(query.comment_id, user)
    mustBeOpen(target)
    // Map.delete tells whether there was a like to remove, so a second vote takes back the first.
    if (!comment.likedBy.delete(user.id)) comment.likedBy.set(user.id, now())
  })

  // The permission and the closing are told apart: can_comment may be true while comments_closed
  // is true as well, so a client has to look at both.
  const describePermission = (agentId: string, user: Person) => {
    const target = board.target('model', agentId, user)
    const agent = state.agents.get(agentId)
    const canComment = mayComment(target, user)
    return {
      model_id: agentId,
      permission: agent?.commentsForFriends ? 'MUTUAL' : 'ALL',
      can_comment: canComment,
      is_author: target.authorId === user.id,
      comments_closed: agent?.commentsClosed === true,
      reason: canComment ? null : '作者设置了仅互相关注的用户可以评论',
    }
  }
  get('/agent/comment-permission', { query: { model_id: 'id' } }, ({ user, query }) =>
    describePermission(query.model_id, user),
  )
  post('/agent/comment-permission', { body: { model_id: 'id', permission: 'text' } }, ({ user, body: wanted }) => {
    const agent = state.agents.get(wanted.model_id)
    // The optional chaining also covers an unknown agent, whose missing author never equals the
    // user; it gets the same refusal.
    if (agent?.authorId !== user.id) throw refuse(403, '只有作者可以设置')
    // Any text other than MUTUAL opens the comments to everyone.
    agent.commentsForFriends = wanted.permission === 'MUTUAL'
    return describePermission(agent.id, user)
  })
}
