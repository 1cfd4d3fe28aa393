/*
 * Reads the game centre's data: friends with their records against the user, and the matches that
 * can be continued. Field names are accepted in camel case and snake case, and missing counts
 * become 0. The lobby uses `findOpenMatch` to decide between continuing a match and sending an
 * invitation, so a finished match must not get into `openMatches`.
 */
import { ApiException } from '@/core/api'
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import { isAbsent, type JsonObject, readObjectList, readSideList, readText } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type GameFriend, readGameFriend } from '../games'
import { isOpen } from './gomokuMatch'

export interface GomokuFriend extends GameFriend {
  readonly userWins: number
  readonly agentWins: number
  readonly draws: number
}

export interface GomokuSummary {
  readonly id: string
  readonly agentId: string
  readonly name: string
  readonly avatarUrl: string | undefined
  /**
   * The service's own word, unchanged. `isOpen` compares it exactly.
   */
  readonly status: string
  readonly moveCount: number
}

export interface GomokuHome {
  readonly friends: readonly GomokuFriend[]
  /** Matches that are being played or wait for the agent's answer to the invitation. */
  readonly openMatches: readonly GomokuSummary[]
}

const readFriend = (friend: JsonObject): GomokuFriend => ({
  ...readGameFriend(friend),
  userWins: pickInt(friend, ['userWins', 'user_wins']) ?? 0,
  agentWins: pickInt(friend, ['agentWins', 'agent_wins']) ?? 0,
  draws: pickInt(friend, ['draws']) ?? 0,
})

const readSummary = (match: JsonObject): GomokuSummary => ({
  id: requireId(match.id),
  agentId: pickTextOr(match, ['modelId', 'model_id']),
  name: pickTextOr(match, ['agentName', 'agent_name'], '智能体'),
  avatarUrl: pickText(match, ['agentAvatarUrl', 'agent_avatar_url']),
  status: readText(match.status),
  moveCount: pickInt(match, ['moveCount', 'move_count']) ?? 0,
})

export function readGomokuHome(home: JsonObject): GomokuHome {
  // A missing list of friends is accepted, but any other value that isn't a list, such as an
  // object, fails the whole load.
  if (!isAbsent(home.friends) && !Array.isArray(home.friends)) throw new ApiException('游戏中心加载失败')
  return {
    friends: readObjectList(home.friends, readFriend),
    openMatches: readSideList(home.recentMatches ?? home.recent_matches, readSummary).filter(isOpen),
  }
}

/**
 * Returns the first match in the service's order if there are several with this agent.
 */
export const findOpenMatch = ({ openMatches }: GomokuHome, agentId: string): GomokuSummary | undefined =>
  openMatches.find((match) => match.agentId === agentId)

/**
 * Draws count as well: 0 wins, 0 losses and 1 draw is a played match.
 */
export const hasPlayed = ({ userWins, agentWins, draws }: GomokuFriend): boolean => userWins + agentWins + draws > 0

/** For example "战绩  3胜 · 1负 · 0和". */
export function describeRecord(friend: GomokuFriend, openMatch: GomokuSummary | undefined): string {
  // A record goes before an open match. A friend with 3 wins keeps showing it during the next
  // match, and an invitation without an answer still reads as no match at all.
  if (hasPlayed(friend)) return `战绩  ${friend.userWins}胜 · ${friend.agentWins}负 · ${friend.draws}和`
  return openMatch?.status === 'ACTIVE' ? '第一局正在进行' : '还没有共同棋局'
}
