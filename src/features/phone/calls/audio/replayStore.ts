import type { ReplyPiece } from './replySound'

/** The sound of the last reply that was heard to its end, to be heard again; and of the one that is coming. */
export function createReplayStore() {
  const rounds = new Map<string, Map<number, ReplyPiece>>()
  let last = ''
  const keepOnly = (...ids: string[]) => {
    for (const id of rounds.keys()) if (!ids.includes(id)) rounds.delete(id)
  }
  return {
    add(piece: ReplyPiece) {
      const round = rounds.get(piece.roundId) ?? new Map<number, ReplyPiece>()
      rounds.set(piece.roundId, round.set(piece.index, piece))
      keepOnly(piece.roundId, last)
    },
    markComplete(roundId: string) {
      if (!rounds.has(roundId)) return
      // the next one may be coming already
      if (last !== roundId) rounds.delete(last)
      last = roundId
    },
    get hasReply() {
      return last !== ''
    },
    /** As a round of its own. */
    piecesAs: (roundId: string): ReplyPiece[] =>
      [...(rounds.get(last) ?? [])].sort(([one], [other]) => one - other).map(([, piece]) => ({ ...piece, roundId })),
  }
}
