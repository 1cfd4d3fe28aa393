/*
 * Gives posts, stories and agents a common form for their comments, and decides who sees which.
 * The `under…` functions wrap a record as a `CommentTarget` that shares the record's own comments
 * array, so adding to it changes the record. `commentBoard` builds these wrappers from the world's
 * state on each call and stores none. `target` and `comment` look something up or refuse with 404,
 * and `describe` turns a found comment into the fields of an answer. Blocked writers and comments
 * in review are left out separately, by `visibleTo`.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../http/answers'
import type { Service } from '../server'
import type { Agent, Comment, Person, Post, Story } from '../world/records'
import { describeFrame } from './describeFrame'
import { titleFields } from './describeTitle'

/** What comments belong to. A post has the type "article", an agent the type "model". */
export interface CommentTarget {
  readonly type: 'article' | 'story' | 'model'
  readonly id: string
  readonly authorId: string
  readonly title: string
  /**
   * The record's own array, not a copy. Replies aren't in it, but in the `replies` of their
   * comment.
   */
  readonly comments: Comment[]
  /** Only its author sees it and its comments. */
  readonly isHidden: boolean
  /** Its author has closed the comments. Then only the author can read them, and nobody can write new ones. */
  readonly isClosed?: boolean
}

export interface PlacedComment {
  readonly comment: Comment
  /** The comment that it answers. */
  readonly parent?: Comment
  readonly target: CommentTarget
}

/**
 * A post has no title here, so the first 20 characters of its text serve as one.
 */
const underPost = ({ id, authorId, text, comments, isPrivate = false }: Post): CommentTarget => ({
  type: 'article',
  id,
  authorId,
  title: text.slice(0, 20),
  comments,
  isHidden: isPrivate,
})
/**
 * Any status other than PUBLISHED hides a story from everyone but its author.
 */
const underStory = ({ id, authorId, title, comments, status }: Story): CommentTarget => ({
  type: 'story',
  id,
  authorId,
  title,
  comments,
  isHidden: status !== 'PUBLISHED',
})
/**
 * Unlike a story, an agent is public when it has no status at all. Only agents can have closed
 * comments.
 */
const underAgent = ({ id, authorId, name, comments, status, commentsClosed }: Agent): CommentTarget => ({
  type: 'model',
  id,
  authorId,
  title: name,
  comments,
  isHidden: status !== undefined,
  isClosed: commentsClosed,
})

/** Leaves out comments that are still in review, and those of people whom the user has blocked. The user's own stay. */
export const visibleTo = (user: Person, comments: readonly Comment[]): Comment[] =>
  comments.filter(({ isPending, authorId }) => authorId === user.id || !(isPending || user.blocked.has(authorId)))

/**
 * The largest safe integer is above any time in milliseconds, so a pinned comment comes before
 * even the newest. If two were pinned, they would keep their stored order. The sort in
 * `readComments` works on the new array from `visibleTo`, so the record's order doesn't change.
 */
const rankOf = ({ isPinned, createdAt }: Comment) => (isPinned ? Number.MAX_SAFE_INTEGER : createdAt)

/** Returns the comments that a user sees: first the pinned one, then the newest. */
export const readComments = ({ authorId, isClosed, comments }: CommentTarget, user: Person): Comment[] =>
  isClosed && authorId !== user.id ? [] : visibleTo(user, comments).sort((one, other) => rankOf(other) - rankOf(one))

/** Doesn't count replies. */
export const countComments = (agent: Agent, user: Person): number => readComments(underAgent(agent), user).length

/** Finds and changes the comments on posts, stories and agents. */
export function commentBoard({ state }: Pick<Service, 'state'>) {
  // Any type other than "article" and "story" is taken as an agent.
  function find(type: string, id: string): CommentTarget | undefined {
    const [post, story, agent] = [state.posts.get(id), state.stories.get(id), state.agents.get(id)]
    if (type === 'article') return post && underPost(post)
    if (type === 'story') return story && underStory(story)
    return agent && underAgent(agent)
  }
  // Looks only at whether the target is hidden. Closed comments are dealt with in `readComments`.
  const mayRead = ({ authorId, isHidden }: CommentTarget, user: Person) => authorId === user.id || !isHidden

  // Lists comments and their replies in one flat list, with a reply right after its parent. It is
  // built anew on each call, so it includes the latest changes, but its cost grows with all
  // comments in the world.
  const all = (): PlacedComment[] =>
    [
      ...[...state.posts.values()].map(underPost),
      ...[...state.stories.values()].map(underStory),
      ...[...state.agents.values()].map(underAgent),
    ].flatMap((target) =>
      target.comments.flatMap((comment) => [
        { comment, target },
        ...comment.replies.map((reply) => ({ comment: reply, parent: comment, target })),
      ]),
    )

  return {
    all,
    // A hidden target gives the same 404 as a missing one, so the answer doesn't reveal that it
    // exists.
    target(type: string, id: string, user: Person): CommentTarget {
      const target = find(type, id)
      if (!target || !mayRead(target, user)) throw refuse(404, '内容不存在或已被删除')
      return target
    },
    // Finds replies as well as comments. `parent` tells them apart: it is set only for a reply.
    comment(id: string, user: Person): PlacedComment {
      const placed = all().find(({ comment, target }) => comment.id === id && mayRead(target, user))
      if (!placed) throw refuse(404, '评论不存在或已被删除')
      return placed
    },
    // The parent id is "0" for a comment that isn't a reply. The target's author can delete
    // anyone's comment there, but can pin only top-level comments, and only under an agent.
    describe({ comment, parent, target }: PlacedComment, user: Person) {
      // Undefined if the writer no longer exists. The comment is then still described, with
      // `user_deleted` true and no name.
      const writer = state.people.get(comment.authorId)
      const answered = comment.answersUserId ? state.people.get(comment.answersUserId) : undefined
      const isTargetAuthor = target.authorId === user.id
      return {
        id: comment.id,
        parent_id: parent?.id ?? '0',
        user_id: comment.authorId,
        user_name: writer?.name,
        user_deleted: !writer,
        avatar_url: writer?.avatarUrl,
        ...describeFrame(writer),
        ...titleFields(writer),
        vip_status: 0,
        content: comment.text,
        content_url: comment.pictureUrl ?? null,
        create_time: writeChinaTime(comment.createdAt),
        like_count: comment.likedBy.size,
        has_like: comment.likedBy.has(user.id),
        pinned: comment.isPinned === true,
        has_own: comment.authorId === user.id,
        is_author: comment.authorId === target.authorId,
        can_delete: comment.authorId === user.id || isTargetAuthor,
        can_pin: !parent && isTargetAuthor && target.type === 'model',
        review_status: comment.isPending ? 'PENDING_REVIEW' : 'APPROVED',
        reply_id: comment.answersUserId ?? null,
        reply_user_name: answered?.name ?? null,
        shared_messages: comment.sharedMessages ?? [],
        share_background_url: comment.shareBackgroundUrl ?? null,
      }
    },
  }
}
