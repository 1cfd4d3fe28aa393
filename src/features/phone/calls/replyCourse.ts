import type { ReplyPiece } from './audio/replySound'

/*
 * The agent speaks in replies, and each of them comes in pieces. It is the user's turn when everything that came was
 * heard and no more is expected: the service has said so, or nothing came for a while. Whoever waited for an end that
 * never comes would talk to nobody, and pay for it.
 */

export interface Reply {
  /** What the service calls it. Empty after a new connection: the service may call another one so by then. */
  readonly id: string
  readonly pieces: readonly ReplyPiece[]
  /** How many of them are still to be heard. */
  readonly unheard: number
}

export interface Replies {
  /** By their latest pieces: the last one that was heard to its end, which can be heard again, and those behind it. */
  readonly kept: readonly Reply[]
  /** More of the latest one is expected. */
  readonly isComing: boolean
  /** Replies that were cut short, by their ids: what is still on its way of them is left out. */
  readonly cut: readonly string[]
}

export type ReplyNews = Readonly<
  | { what: 'connected' }
  /** Without a piece when the service couldn't make it. */
  | { what: 'piece'; id: string; piece?: ReplyPiece }
  /** The service has sent all of a reply. */
  | { what: 'complete'; id: string }
  /** The next piece was heard, or failed. */
  | { what: 'heard' }
  /** Everything was heard, and nothing has come since. */
  | { what: 'quiet' }
  /** Somebody speaks over the agent, or the service breaks off. */
  | { what: 'cut' }
>

export interface RepliesStep extends Replies {
  /** The piece that came is to be heard, or the user has the turn. */
  readonly order?: 'play' | 'giveTurn'
}

export const NO_REPLIES: Replies = { kept: [], isComing: false, cut: [] }

const MOST_CUT = 20

const isSounding = ({ kept }: Replies) => kept.some(({ unheard }) => unheard > 0)

/** Everything was heard, but the reply isn't over. */
export const isPausing = (replies: Replies): boolean => replies.isComing && !isSounding(replies)

/** The reply that the agent is giving. */
export const findCurrent = (replies: Replies): Reply | undefined =>
  replies.isComing || isSounding(replies) ? replies.kept.at(-1) : undefined

/** The last one that was heard to its end. */
export const findHeard = ({ kept, isComing }: Replies): Reply | undefined =>
  (isComing ? kept.slice(0, -1) : kept).findLast(({ pieces, unheard }) => pieces.length > 0 && unheard === 0)

/** The one step by which the replies go on. */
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
      if (cut.includes(news.id)) return same
      // the end of an earlier one says nothing of the latest
      const isEarlier = kept.slice(0, -1).some(({ id }) => id === news.id)
      return settle({ cut, kept, isComing: isComing && isEarlier })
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
      // also those whose end was only assumed
      const ids = kept.map(({ id }) => id).filter(Boolean)
      return { kept: heard ? [heard] : [], isComing: false, cut: [...cut, ...ids].slice(-MOST_CUT) }
    }
  }
}

function settle(replies: Replies): RepliesStep {
  const heard = findHeard(replies)
  // sound takes room, and only the last reply can be heard again
  const kept = heard ? replies.kept.slice(replies.kept.indexOf(heard)) : replies.kept
  return { ...replies, kept, ...(!replies.isComing && !isSounding(replies) && { order: 'giveTurn' }) }
}
