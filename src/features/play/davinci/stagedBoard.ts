/*
 * Rebuilds the boards between two answers of the service, which only sends the latest state.
 * rollBack takes the moves of a match back to get the dealt board, and applyMove leads from one
 * board to the next, looking up in the latest answer what a move itself doesn't tell. Boards are
 * copied and not changed, so one that is still shown stays as it is.
 */
import type { DavinciAction, DavinciMatch, DavinciTile, Hand } from './davinciMatch'
import { movesAfter } from './davinciMatch'

export const findTile = ({ userHand, agentHand }: DavinciMatch, id: string | undefined): DavinciTile | undefined =>
  [...userHand, ...agentHand].find((tile) => tile.id === id)

/** Adds a drawn tile at the position that it has in `final`. */
function drawInto(shown: Hand, final: Hand, id: string | undefined, isOpen: boolean): Hand {
  const drawn = final.find((tile) => tile.id === id)
  // A tile that is unknown or already shown leaves the hand unchanged, so a repeated draw doesn't
  // add it twice.
  if (!drawn || shown.some((tile) => tile.id === id)) return shown
  const tile = { ...drawn, number: isOpen ? drawn.number : undefined, isRevealed: false, isPending: true }
  const known = new Map([...shown, tile].map((one) => [one.id, one]))
  // Takes the order from `final` but leaves out tiles that are drawn later. With a, c shown, a, b,
  // c, d in `final` and b drawn, the result is a, b, c.
  return final.flatMap(({ id: next }) => known.get(next) ?? [])
}

const revealIn = (shown: Hand, final: DavinciMatch, { tileId, guessedNumber }: DavinciAction): Hand =>
  shown.map((tile) =>
    tile.id === tileId
      ? {
          ...tile,
          isRevealed: true,
          isPending: false,
          number: guessedNumber ?? findTile(final, tileId)?.number ?? tile.number,
        }
      : tile,
  )

const settle = (hand: Hand): Hand => hand.map((tile) => ({ ...tile, isPending: false }))

/** Returns the board after one more move. `final` is the latest answer of the service. */
export function applyMove(board: DavinciMatch, final: DavinciMatch, move: DavinciAction): DavinciMatch {
  const isUsers = move.actorType === 'USER'
  const hand = isUsers ? 'userHand' : 'agentHand'
  switch (move.actionType) {
    case 'DRAW':
      return {
        ...board,
        [hand]: drawInto(board[hand], final[hand], move.tileId, isUsers),
        deckCount: Math.max(board.deckCount - 1, 0),
        roundNo: isUsers ? final.roundNo : board.roundNo,
      }
    // Both hands are searched, because the actor doesn't tell whose tile it is: a wrong guess
    // opens the guesser's own tile.
    case 'REVEAL':
      return {
        ...board,
        userHand: revealIn(board.userHand, final, move),
        agentHand: revealIn(board.agentHand, final, move),
      }
    case 'STAND':
      return { ...board, [hand]: settle(board[hand]) }
    default:
      return board
  }
}

/** Returns the board as it was dealt, before the first move. */
export function rollBack(match: DavinciMatch): DavinciMatch {
  const moves = movesAfter(match, 0)
  const idsOf = (type: string) =>
    new Set(moves.filter(({ actionType }) => actionType === type).map(({ tileId }) => tileId))
  // These are sets of tile ids, so a tile counts once even if several entries name it.
  const [drawn, revealed] = [idsOf('DRAW'), idsOf('REVEAL')]
  const userDraws = moves.filter(({ actionType, actorType }) => actionType === 'DRAW' && actorType === 'USER')
  // Drawn tiles leave the hand and revealed ones are closed again. The user keeps seeing their own
  // numbers, while the agent's become undefined.
  const undo = (hand: Hand, isUsers: boolean) =>
    settle(hand)
      .filter(({ id }) => !drawn.has(id))
      .map((tile) =>
        revealed.has(tile.id) ? { ...tile, isRevealed: false, number: isUsers ? tile.number : undefined } : tile,
      )
  // With 14 tiles left after two draws, the deck had 16. The round goes back by one for each draw
  // of the user, but not below 1.
  return {
    ...match,
    status: 'ACTIVE',
    roundNo: Math.max(match.roundNo - userDraws.length, 1),
    deckCount: match.deckCount + drawn.size,
    userHand: undo(match.userHand, true),
    agentHand: undo(match.agentHand, false),
  }
}
