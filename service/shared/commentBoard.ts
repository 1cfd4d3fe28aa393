import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../http/answers'
import type { Service } from '../server'
import { isSample, type World } from '../world/makeWorld'
import type { Agent, Comment, Person } from '../world/records'
import { describeFrame } from './describeFrame'
import { titleFields } from './describePost'

/** What comments stand under: a post is an "article", an agent a "model". */
export interface CommentTarget {
  readonly type: string
  readonly id: string
  readonly authorId: string
  readonly title: string
  readonly comments: Comment[]
}

export interface PlacedComment {
  readonly comment: Comment
  /** The comment that it answers. */
  readonly parent?: Comment
  readonly target: CommentTarget
}

const WORDS = [
  '第一句话就被拿捏了。',
  '聊到凌晨两点，明天还要上班，救命。',
  '开场白写得真好，像是早就认识。',
  '有没有人和我一样，反复看同一段对话？',
  '我随口说过的小事，后面居然都记得。',
  '求更新！想看下雪天的那一段。',
  '刚认识三天，已经不想说再见了。',
  '今天心情不好，聊完好多了，谢谢作者。',
]

const ANSWERS = ['同感。', '我也是半夜看的。', '这句说到心里去了。', '别急，越往后越好。', '已经推荐给朋友了。']

/** Nobody has commented on what was just made. */
const countSamples = (id: string): number => {
  if (!isSample({ id })) return 0
  return id.endsWith('1') ? 26 : Number(id) % 5
}

/** Agents and stories have no comments of their own in the sample world: the first ones have more than a page. */
function sampleComments(state: World, id: string, now: number): Comment[] {
  // whoever signs in as the first of them would find words and likes that aren't theirs
  const people = [...state.people.keys()].slice(1, 12)
  const count = countSamples(id)
  return Array.from({ length: count }, (_, place): Comment => {
    const make = (index: number, text: string, createdAt: number): Comment => ({
      id: state.nextId(),
      authorId: people[index % people.length] ?? '20002',
      text,
      createdAt,
      likedBy: new Map(people.slice(0, (index * 3) % 7).map((person, order) => [person, createdAt + order * 240_000])),
      replies: [],
    })
    const createdAt = now - (count - place) * 5_400_000
    const comment = make(place + 2, WORDS[place % WORDS.length] ?? '', createdAt)
    for (let reply = 0; reply < (place % 4 === 3 ? 5 : place % 3); reply++)
      comment.replies.push(make(place + reply + 4, ANSWERS[reply] ?? '', createdAt + (reply + 1) * 600_000))
    return comment
  })
}

const boards = new WeakMap<World, Map<string, Comment[]>>()

/** All comments of one stand-in, wherever they are written. */
export function commentBoard({ state, now }: Pick<Service, 'state' | 'now'>) {
  const board = boards.get(state) ?? new Map<string, Comment[]>()
  boards.set(state, board)

  const open = (type: string, id: string) => {
    const key = `${type} ${id}`
    const comments = board.get(key) ?? sampleComments(state, id, now())
    board.set(key, comments)
    return comments
  }

  function find(type: string, id: string): CommentTarget | undefined {
    if (type === 'article') {
      const post = state.posts.get(id)
      return post && { type, id, authorId: post.authorId, title: post.text.slice(0, 20), comments: post.comments }
    }
    if (type === 'story') {
      const story = state.stories.get(id)
      return story && { type, id, authorId: story.authorId, title: story.title, comments: open(type, id) }
    }
    const agent = state.agents.get(id)
    return agent && { type: 'model', id, authorId: agent.authorId, title: agent.name, comments: open('model', id) }
  }

  /** What stands under something hidden is hidden, too. */
  const mayRead = ({ type, id, authorId }: CommentTarget, user: Person): boolean => {
    if (authorId === user.id) return true
    if (type === 'article') return !state.posts.get(id)?.isPrivate
    if (type === 'story') return state.stories.get(id)?.status === 'PUBLISHED'
    return !state.agents.get(id)?.status
  }

  function* all(): Generator<PlacedComment> {
    const places = [
      ...[...state.posts.keys()].map((id) => ['article', id]),
      ...[...board.keys()].map((key) => key.split(' ')),
    ]
    for (const [type = '', id = ''] of places) {
      const target = find(type, id)
      for (const comment of target?.comments ?? []) {
        if (!target) continue
        yield { comment, target }
        for (const reply of comment.replies) yield { comment: reply, parent: comment, target }
      }
    }
  }

  return {
    all,
    /** How many an agent has, without the answers to them: also before anybody has looked at them. */
    countFor: ({ id }: Agent): number => board.get(`model ${id}`)?.length ?? countSamples(id),
    target(type: string, id: string, user: Person): CommentTarget {
      const target = find(type, id)
      if (!target || !mayRead(target, user)) throw refuse(404, '内容不存在或已被删除')
      return target
    },
    comment(id: string, user: Person): PlacedComment {
      for (const placed of all()) if (placed.comment.id === id && mayRead(placed.target, user)) return placed
      throw refuse(404, '评论不存在或已被删除')
    },
    /** What this person sees, newest first. */
    visible: (comments: readonly Comment[], user: Person) =>
      comments
        .filter(({ isPending, authorId }) => !isPending || authorId === user.id)
        .sort((one, other) => other.createdAt - one.createdAt),

    describe({ comment, parent, target }: PlacedComment, user: Person) {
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
