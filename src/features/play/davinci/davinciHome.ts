/*
 * Turns the service's answer for the game's start page into typed, read-only data: the friends to
 * play with, the matches to open and the price. Where two field names are listed, either the camel
 * case or the snake case one is accepted.
 */
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, readObjectList, readSideList } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type GameFriend, readGameFriend } from '../games'

export interface DavinciRecentMatch {
  readonly id: string
  readonly agentName: string
  readonly agentAvatarUrl: string | undefined
  readonly status: string
  readonly roundNo: number
}

export interface DavinciHome {
  readonly friends: readonly GameFriend[]
  readonly activeMatch: DavinciRecentMatch | undefined
  readonly recentMatches: readonly DavinciRecentMatch[]
  /** The price of a new match, in energy. */
  readonly standardCost: number
}

/**
 * The id goes through requireId, while the other fields may be missing: a match without a round
 * number counts as round 1.
 */
const readSummary = (match: JsonObject): DavinciRecentMatch => ({
  id: requireId(match.id),
  agentName: pickTextOr(match, ['agentName', 'agent_name'], '智能体'),
  agentAvatarUrl: pickText(match, ['agentAvatarUrl', 'agent_avatar_url']),
  status: pickTextOr(match, ['status']),
  roundNo: pickInt(match, ['roundNo', 'round_no']) ?? 1,
})

export function readDavinciHome(home: JsonObject): DavinciHome {
  // Below, the active match is wrapped in a list of one, to go through the same reader as the
  // recent matches.
  const active = asJsonObject(home.activeMatch ?? home.active_match)
  return {
    friends: readObjectList(home.friends, (friend) => readGameFriend(friend)),
    activeMatch: readSideList(active && [active], readSummary)[0],
    recentMatches: readSideList(home.recentMatches ?? home.recent_matches, readSummary),
    standardCost: pickInt(home, ['standardCost', 'standard_cost']) ?? 100,
  }
}
