/*
 * Turns the loosely typed JSON of the lobby into a `MindCaseHome` that the lobby can use without
 * further checks. `readMindCaseHome` reads the friends, the limits and the price itself and gives
 * every session, active or recent, to `readSummary`, so both kinds get the same defaults.
 * `phaseLabel` works apart from this: it turns the raw `phase` kept in a summary into words for
 * the user.
 */
import { pickInt, pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, readObjectList, readSideList } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type GameFriend, readGameFriend } from '../games'

export interface MindCasePlayer {
  readonly name: string
  readonly avatarUrl: string | undefined
}

export interface MindCaseSummary {
  readonly id: string
  readonly phase: string
  readonly winner: string
  readonly title: string
  readonly category: string
  readonly roundNo: number
  readonly score: number | undefined
  readonly players: readonly MindCasePlayer[]
}

export interface MindCaseHome {
  readonly friends: readonly GameFriend[]
  readonly activeSession: MindCaseSummary | undefined
  readonly recentSessions: readonly MindCaseSummary[]
  /** The price of a new game, in energy. */
  readonly standardCost: number
  /** The number of friends to choose. The user isn't included. */
  readonly minAgents: number
  readonly maxAgents: number
}

const readSummary = (session: JsonObject): MindCaseSummary => ({
  id: requireId(session.id),
  phase: pickTextOr(session, ['phase']),
  winner: pickTextOr(session, ['winner']),
  title: pickTextOr(session, ['caseTitle'], '未命名事件'),
  category: pickTextOr(session, ['caseCategory'], '心证事件'),
  roundNo: pickInt(session, ['roundNo']) ?? 1,
  score: pickInt(session, ['score']),
  players: readObjectList(session.players, (player) => ({
    name: pickTextOr(player, ['name'], '参与者'),
    avatarUrl: pickText(player, ['avatarUrl']),
  })),
})

export function readMindCaseHome(home: JsonObject): MindCaseHome {
  // The active session is wrapped in a list of one so that it goes through the same reader as the
  // recent ones. Taking `[0]` afterwards gives undefined if there was nothing to read.
  const active = asJsonObject(home.activeSession)
  return {
    friends: readObjectList(home.friends, (friend) => readGameFriend(friend, '未命名好友')),
    activeSession: readSideList(active && [active], readSummary)[0],
    recentSessions: readSideList(home.recentSessions, readSummary),
    standardCost: pickInt(home, ['standardCost']) ?? 100,
    minAgents: pickInt(home, ['minAgents']) ?? 3,
    maxAgents: pickInt(home, ['maxAgents']) ?? 5,
  }
}

const PHASES: Readonly<Record<string, string>> = {
  MEMORY: '阅读记忆',
  STATEMENT_USER: '你的陈述',
  STATEMENT_AGENTS: '共同回忆',
  INTERROGATION: '公开质询',
  PRIVATE: '秘密心证',
  FINAL_VOTE: '锁定答案',
  RESULT: '已结算',
}

/**
 * A phase that isn't in the table still gets a general label: 'PRIVATE' gives '秘密心证', an unknown
 * 'OTHER' gives '进行中'.
 */
export const phaseLabel = (phase: string): string => PHASES[phase] ?? '进行中'
