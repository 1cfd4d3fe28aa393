/*
 * Turns the service's answer for the lobby into a typed record with friends, the open match,
 * recent matches and the price. The open match goes through the same reader as the table's match,
 * so both pages get the same shape.
 */
import { pickInt, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, readObjectList, readSideList } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type GameFriend, readGameFriend } from '../games'
import { type LandlordMatch, readLandlordMatch } from './landlordMatch'

export interface LandlordRecentMatch {
  readonly id: string
  readonly seatOneName: string
  readonly seatTwoName: string
  /**
   * Stays undefined if the answer has no score, so that a missing result can't be taken for a
   * score of 0.
   */
  readonly settledScore: number | undefined
  /** Shown exactly as the service sends it. */
  readonly updateTime: string
}

export interface LandlordHome {
  readonly friends: readonly GameFriend[]
  readonly active: LandlordMatch | undefined
  readonly recent: readonly LandlordRecentMatch[]
  /** The price of a match, in energy. */
  readonly sessionCost: number
}

const readRecentMatch = (match: JsonObject): LandlordRecentMatch => ({
  id: requireId(match.id),
  seatOneName: pickTextOr(match, ['seatOneName']),
  seatTwoName: pickTextOr(match, ['seatTwoName']),
  settledScore: pickInt(match, ['settledScore']),
  updateTime: pickTextOr(match, ['updateTime']),
})

export function readLandlordHome(home: JsonObject): LandlordHome {
  // The single match is wrapped in a list to share the list reader, and `[0]` gives undefined if
  // nothing is left.
  const active = asJsonObject(home.active)
  return {
    friends: readObjectList(home.friends, (friend) => readGameFriend(friend)),
    active: readSideList(active && [active], readLandlordMatch)[0],
    recent: readSideList(home.recent, readRecentMatch),
    sessionCost: pickInt(home, ['sessionCost']) ?? 100,
  }
}
