/*
 * Makes up users, comments and replies from numbers alone. The page number seeds a generator, so a
 * page has the same authors, texts and counts on each call, while its dates are offsets back from
 * now. Further replies come from sampleLoadedReplies, which uses Math.random and therefore differs
 * from call to call.
 */
import { COMMENT_TEXTS, REPLY_TEXTS } from './sampleTexts'

export interface SampleUser {
  readonly id: string
  readonly nickname: string
  readonly badges: readonly string[]
}

export interface SampleComment {
  readonly id: string
  readonly author: SampleUser
  readonly text: string
  /** The number of pictures. */
  readonly pictures: number
  readonly createdAt: Date
  /** The name of the user whose reply this comment answers. */
  readonly replyToName?: string
  readonly parentId?: string
  readonly replies: readonly SampleComment[]
  /** May be larger than the number of loaded replies. */
  readonly replyCount: number
  readonly expanded: boolean
  readonly loadingReplies: boolean
}

export const POST_AUTHOR: SampleUser = { id: 'author_001', nickname: '设计师小王', badges: ['优秀创作者', '设计达人'] }
export const CURRENT_USER: SampleUser = { id: 'current_user', nickname: '我自己', badges: ['活跃用户'] }

const COMMENTS_PER_PAGE = 15
/**
 * Pages run from 0 to 3, which makes 4 × 15 = 60 comments.
 */
export const LAST_PAGE = 3

const MINUTE = 60_000

/** A random generator that returns the same numbers for the same seed. */
function chanceOf(seed: number) {
  let state = seed * 2_654_435_761 + 1
  return (below: number) => {
    // The remainder keeps state below 2 ** 31, so the quotient stays below 1 and a call with 8
    // gives 0 to 7.
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31
    return Math.floor((state / 2 ** 31) * below)
  }
}

/**
 * The given fields are spread last and win over the defaults; one that is passed as undefined
 * replaces its default too.
 */
export const newSampleComment = (
  fields: Pick<SampleComment, 'id' | 'author' | 'text'> & Partial<SampleComment>,
): SampleComment => ({
  pictures: 0,
  createdAt: new Date(),
  replies: [],
  replyCount: 0,
  expanded: false,
  loadingReplies: false,
  ...fields,
})

/**
 * Number 0 is the post's author with only the first badge, and number 2 is the current user, which
 * puts one deletable comment on the first page.
 */
function writerOf(number: number): SampleUser {
  if (number === 0) return { ...POST_AUTHOR, badges: POST_AUTHOR.badges.slice(0, 1) }
  if (number === 2) return CURRENT_USER
  return { id: `user_${number}`, nickname: `用户昵称${number}`, badges: number % 3 === 0 ? ['活跃用户'] : [] }
}

/** One page of comments; pages count from 0. */
export function sampleCommentPage(page: number, now = Date.now()): SampleComment[] {
  // Draws must keep their order: an extra one shifts the values of everything after it on the
  // page.
  const draw = chanceOf(page * 100)
  const ago = (minutes: number) => new Date(now - minutes * MINUTE)
  return Array.from({ length: COMMENTS_PER_PAGE }, (_, place) => {
    const number = page * COMMENTS_PER_PAGE + place
    const id = `comment_${page}_${number}`
    const author = writerOf(number)
    const replyCount = draw(8)
    const createdAt = ago(draw(1440) + number * 10)
    // At most three replies come with the page: the first comment of page 0 draws 4, so it has
    // replyCount 4 and three replies. The first answers the comment's author, the others the reply
    // before them.
    const replies = Array.from({ length: Math.min(replyCount, 3) }, (__, reply) =>
      newSampleComment({
        id: `child_${id}_${reply}`,
        author: {
          id: `user_child_${number}_${reply}`,
          nickname: `回复用户${reply}`,
          badges: reply === 0 ? ['新人'] : [],
        },
        text: REPLY_TEXTS[reply % REPLY_TEXTS.length] ?? '',
        createdAt: ago(draw(600) + number * 5 + reply),
        replyToName: reply === 0 ? author.nickname : `回复用户${reply - 1}`,
        parentId: id,
      }),
    )
    const text = COMMENT_TEXTS[number % COMMENT_TEXTS.length] ?? ''
    return newSampleComment({ id, author, text, pictures: number % 5 === 0 ? 1 : 0, createdAt, replyCount, replies })
  })
}

export function sampleLoadedReplies(parentId: string): SampleComment[] {
  return [0, 1, 2].map((place) => {
    const number = Math.floor(Math.random() * 1000)
    // The place keeps the ids distinct when a batch draws the same number twice.
    return newSampleComment({
      id: `child_more_${parentId}_${number}_${place}`,
      author: { id: `user_${number}`, nickname: `用户${number}`, badges: place === 0 ? ['元老'] : [] },
      text: `这是加载更多的子评论 #${number}`,
      createdAt: new Date(Date.now() - Math.floor(Math.random() * 300) * MINUTE),
      parentId,
    })
  })
}
