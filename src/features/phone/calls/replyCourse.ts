import type { ReplyPiece } from './audio/replySound'

/*
 * The agent speaks in replies, and each reply comes in pieces. The user has the turn when all pieces were heard and no
 * more will come. The service announces that, but not always. So two seconds without a new piece count as the end, too:
 * otherwise the app would never listen again, while the user's voice time runs on.
 */

export interface Reply {
  /** The service's id. Emptied when the connection is new, because the service may then count from the start again. */
  readonly id: string
  readonly pieces: readonly ReplyPiece[]
  /** How many of them are still to be heard. */
  readonly unheard: number
}

export interface Replies {
  /** The last reply that was heard to its end (for "重播"), then those that weren't. The one with the newest piece is last. */
  readonly kept: readonly Reply[]
  /** More pieces of the last one may come. */
  readonly isComing: boolean
  /** Ids of replies that were cut short: pieces of them that arrive late are not played. */
  readonly cut: readonly string[]
}

export type ReplyNews = Readonly<
  | { what: 'connected' }
  /** A piece has come. `piece` is missing when the service failed to make its sound. */
  | { what: 'piece'; id: string; piece?: ReplyPiece }
  /** The service says that it has sent all of a reply. */
  | { what: 'complete'; id: string }
  /** One piece was heard, or couldn't be played. They are played in the order in which they came. */
  | { what: 'heard' }
  /** All pieces were heard, and for two seconds no new one has come. */
  | { what: 'quiet' }
  /** The user speaks over the agent, or the service breaks the reply off. */
  | { what: 'cut' }
>

export interface RepliesStep extends Replies {
  /** Play the piece that has come, or let the user speak. */
  readonly order?: 'play' | 'giveTurn'
}

export const NO_REPLIES: Replies = { kept: [], isComing: false, cut: [] }

const MOST_CUT = 20

const isSounding = ({ kept }: Replies) => kept.some(({ unheard }) => unheard > 0)

/** All pieces were heard, but the reply may go on. */
export const isPausing = (replies: Replies): boolean => replies.isComing && !isSounding(replies)

/** The reply that is being heard. */
export const findCurrent = (replies: Replies): Reply | undefined =>
  replies.isComing || isSounding(replies) ? replies.kept.at(-1) : undefined

/** The last reply that was heard to its end. */
export const findHeard = ({ kept, isComing }: Replies): Reply | undefined =>
  (isComing ? kept.slice(0, -1) : kept).findLast(({ pieces, unheard }) => pieces.length > 0 && unheard === 0)

/** Returns the next state of the replies, and what has to be done. */
export function followReplies(replies: Replies, news: ReplyNews): RepliesStep {
  const { kept, isComing, cut } = replies
  const same = { kept, isComing, cut }
  switch (news.what) {
    case 'connected':
      return { isComing, kept: kept.map((reply) => ({ ...reply, id: '' })), cut: [] }
    case 'piece': {
      const { id, piece } = news
      const reply = kept.find((known) => known.id === id) ?? { id, pieces: [], unheard: 0 }
      if (cut.includes(id) || reply.pieces.some(({ index }) => index === piece?.index)) return same
      const others = kept.filter((known) => known !== reply)
      if (!piece) return { cut, kept: [...others, reply], isComing: true }
      const longer = { id, pieces: [...reply.pieces, piece], unheard: reply.unheard + 1 }
      return { cut, kept: [...others, longer], isComing: true, order: 'play' }
    }
    case 'complete': {
      const place = kept.findIndex(({ id }) => id === news.id)
      const isExpected = place < 0 || (isComing && place === kept.length - 1)
      // otherwise the user may have answered already: the agent must not be interrupted while it thinks
      return isExpected && !cut.includes(news.id) ? settle({ cut, kept, isComing: false }) : same
    }
    case 'heard': {
      const first = kept.find(({ unheard }) => unheard > 0)
      const next = kept.map((reply) => (reply === first ? { ...reply, unheard: reply.unheard - 1 } : reply))
      return settle({ cut, kept: next, isComing })
    }
    case 'quiet':
      return settle({ cut, kept, isComing: false })
    case 'cut': {
      const heard = findHeard(replies)
      // also of a reply that counts as heard: a late piece of it would interrupt the user
      const ids = kept.map(({ id }) => id).filter(Boolean)
      return { kept: heard ? [heard] : [], isComing: false, cut: [...cut, ...ids].slice(-MOST_CUT) }
    }
  }
}

function settle(replies: Replies): RepliesStep {
  const heard = findHeard(replies)
  // only the last reply can be played again, and the sound of all others takes up memory
  const kept = heard ? replies.kept.slice(replies.kept.indexOf(heard)) : replies.kept
  return { ...replies, kept, ...(!replies.isComing && !isSounding(replies) && { order: 'giveTurn' }) }
}
