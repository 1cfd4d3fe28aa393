import {
  isBidding,
  isFinished,
  type LandlordAction,
  type LandlordMatch,
  type LandlordSeat,
  USER,
} from './landlordMatch'

export interface ShownSeat extends LandlordSeat {
  readonly isActing: boolean
  /** The last thing that the player has said. */
  readonly line: Pick<LandlordAction, 'content' | 'isTalking'> | undefined
}

export interface ShownTrick {
  /** Different for each play. */
  readonly key: string
  readonly seat: string | undefined
  readonly cards: readonly number[]
}

/** The table after the moves that have been shown so far. The service's answer already contains the next ones. */
export interface ShownTable {
  readonly seats: readonly ShownSeat[]
  readonly bottom: readonly number[]
  readonly bombCount: number
  readonly trick: ShownTrick | undefined
  /** The players are still bidding for the role of the landlord. */
  readonly isBidding: boolean
  /** The player who moves next. */
  readonly actingSeat: string | undefined
  readonly hasEnded: boolean
}

const BOMBS = ['BOMB', 'ROCKET']
const isPlay = ({ actionType }: LandlordAction) => actionType === 'PLAY'

/** `shownNo` is the number of the last move that has been shown. Without it, all moves are shown. */
export function readShownTable(match: LandlordMatch, shownNo = Number.POSITIVE_INFINITY): ShownTable {
  const { actions, bottom, currentSeat, trickCards, trickSeat } = match
  const shown = actions.filter(({ actionNo }) => actionNo <= shownNo)
  const hidden = actions.filter(({ actionNo }) => actionNo > shownNo)
  const [next] = hidden
  const actingSeat = next ? next.seat : isFinished(match) ? undefined : currentSeat
  const isCalled = !hidden.some(({ actionType }) => actionType === 'BID')
  const lastPlay = next && shown.findLast(isPlay)
  const trick = next
    ? lastPlay && { seat: lastPlay.seat, cards: lastPlay.cards }
    : { seat: trickSeat, cards: trickCards }

  const showSeat = (seat: LandlordSeat): ShownSeat => {
    const own = (action: LandlordAction) => action.seat === seat.seat
    const stillHeld = hidden.filter((action) => own(action) && isPlay(action)).flatMap(({ cards }) => cards).length
    const notTaken = seat.isLandlord && !isCalled ? bottom.length : 0
    return {
      ...seat,
      isActing: seat.seat === actingSeat,
      isLandlord: seat.isLandlord && isCalled,
      cardCount: seat.cardCount + stillHeld - notTaken,
      line: shown.findLast((action) => own(action) && action.content),
    }
  }
  return {
    seats: match.seats.map(showSeat),
    bottom: isCalled ? bottom : [],
    bombCount: next ? shown.filter(({ category }) => BOMBS.includes(category)).length : match.bombCount,
    trick: trick?.cards.length
      ? { ...trick, key: [lastPlay?.actionNo ?? -1, trick.seat, ...trick.cards].join() }
      : undefined,
    isBidding: isBidding(match) || !isCalled,
    actingSeat,
    hasEnded: isFinished(match) && !next,
  }
}

export const nameOfSeat = ({ seats }: Pick<LandlordMatch, 'seats'>, seat: string | undefined): string | undefined =>
  seat === USER ? '你' : seats.find((one) => one.seat === seat)?.name
