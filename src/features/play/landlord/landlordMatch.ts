/*
 * Turns a raw match from the service into a typed, read-only record and answers simple questions
 * about it. `readLandlordMatch` reads the seats, the moves and each list of cards with their own
 * readers, which fill gaps with defaults. The table and `readShownTable` then work on this record
 * alone.
 */
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import { type JsonObject, readInt, readObjectList } from '@/core/json'
import { requireId } from '@/core/requireId'

export const USER = 'SEAT_USER'

export interface LandlordSeat {
  readonly seat: string
  readonly name: string
  readonly avatarUrl: string | undefined
  readonly cardCount: number
  /**
   * Comes from the seat's own flag, not from `landlordSeat`. The shown table marks seats by this
   * one, while `hasUserWon` compares the other.
   */
  readonly isLandlord: boolean
}

export interface LandlordAction {
  /**
   * Must rise within a match, because the table shows the moves one by one by looking for the
   * first number above the last shown one.
   */
  readonly actionNo: number
  readonly seat: string
  readonly actionType: string
  readonly cards: readonly number[]
  readonly category: string
  /** What the player has said with it. */
  readonly content: string
  /** The service is still writing the rest of the content. */
  readonly isTalking: boolean
}

/** The service returns the whole match in each answer. */
export interface LandlordMatch {
  readonly id: string
  readonly phase: string
  readonly currentSeat: string
  readonly landlordSeat: string | undefined
  /** Sorted by the service. */
  readonly myHand: readonly number[]
  readonly seats: readonly LandlordSeat[]
  /**
   * Already included in the landlord's `cardCount`, so the shown table subtracts them until the
   * call has been shown.
   */
  readonly bottom: readonly number[]
  /** The cards that the next play must beat. Empty if the next player can play anything. */
  readonly trickCards: readonly number[]
  readonly trickSeat: string | undefined
  readonly bombCount: number
  readonly baseScore: number
  /** The price of another match, in energy. */
  readonly sessionCost: number
  readonly settledScore: number | undefined
  readonly winnerSeat: string | undefined
  readonly isSpring: boolean
  readonly actions: readonly LandlordAction[]
}

const LAST_CARD = 53

/**
 * Entries that aren't numbers become -1 and are dropped together with those out of range, so [3,
 * '7', null, 54] gives [3, 7]. Anything but an array gives an empty list.
 */
export const readCardList = (value: unknown): readonly number[] =>
  Array.isArray(value) ? value.map((card) => readInt(card, -1)).filter((card) => card >= 0 && card <= LAST_CARD) : []

const readSeat = (seat: JsonObject): LandlordSeat => ({
  seat: pickTextOr(seat, ['seat']),
  name: pickTextOr(seat, ['name'], '玩家'),
  avatarUrl: pickText(seat, ['avatarUrl']),
  cardCount: pickInt(seat, ['cardCount']) ?? 0,
  isLandlord: seat.landlord === true,
})

const readAction = (action: JsonObject): LandlordAction => ({
  actionNo: pickInt(action, ['actionNo']) ?? 0,
  seat: pickTextOr(action, ['seat']),
  actionType: pickTextOr(action, ['actionType']),
  cards: readCardList(action.cards),
  category: pickTextOr(action, ['category']),
  content: pickTextOr(action, ['content']),
  isTalking: action.banterPending === true,
})

export const readLandlordMatch = (match: JsonObject): LandlordMatch => ({
  id: requireId(match.id),
  phase: pickTextOr(match, ['phase']),
  currentSeat: pickTextOr(match, ['currentSeat']),
  landlordSeat: pickText(match, ['landlordSeat']),
  myHand: readCardList(match.myHand),
  seats: readObjectList(match.seats, readSeat),
  bottom: readCardList(match.bottom),
  trickCards: readCardList(match.trickCards),
  trickSeat: pickText(match, ['trickSeat']),
  bombCount: pickInt(match, ['bombCount']) ?? 0,
  baseScore: pickInt(match, ['baseScore']) ?? 100,
  sessionCost: pickInt(match, ['sessionCost']) ?? 100,
  settledScore: pickInt(match, ['settledScore']),
  winnerSeat: pickText(match, ['winnerSeat']),
  isSpring: match.spring === true,
  actions: readObjectList(match.actions, readAction),
})

export const isFinished = ({ phase }: LandlordMatch): boolean => phase === 'FINISHED'
export const isBidding = ({ phase }: LandlordMatch): boolean => phase === 'BIDDING'
/**
 * The phase is checked too, because a finished match may still name the user as the current seat.
 */
export const isMyTurn = (match: LandlordMatch): boolean => match.currentSeat === USER && !isFinished(match)
/**
 * Takes the last entry without searching for the highest number, so it relies on the order of the
 * service. Without moves it is 0.
 */
export const lastActionNo = ({ actions }: LandlordMatch): number => actions.at(-1)?.actionNo ?? 0

/** The two players who aren't the landlord win together. */
export const hasUserWon = ({ winnerSeat, landlordSeat }: LandlordMatch): boolean =>
  winnerSeat === USER || (winnerSeat !== undefined && landlordSeat !== USER && winnerSeat !== landlordSeat)
