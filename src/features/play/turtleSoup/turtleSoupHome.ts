/*
 * Turns the service's JSON for the lobby into read-only values. `readTurtleSoupHome` is the entry
 * point and hands each friend, puzzle and session to a small reader. Most fields are accepted in
 * camel case and in snake case, and many have a fallback for when they are missing. Ids and puzzle
 * keys have no fallback and go through `requireId` instead.
 */
import { pickInt, pickText, pickTextOr, readTruthy } from '@/core/fields'
import { asJsonObject, type JsonObject, readObjectList, readSideList } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type GameFriend, readGameFriend } from '../games'

/** An agent who can host a game. */
export interface TurtleSoupFriend extends GameFriend {
  readonly isOwnedByUser: boolean
}

export interface TurtleSoupPuzzle {
  readonly key: string
  readonly title: string
  readonly surface: string
}

export interface TurtleSoupSummary {
  readonly id: string
  readonly agentName: string
  readonly agentAvatarUrl: string | undefined
  readonly puzzleTitle: string
  readonly status: string
  readonly questionCount: number
  readonly maxQuestions: number
}

export interface TurtleSoupHome {
  readonly friends: readonly TurtleSoupFriend[]
  readonly puzzles: readonly TurtleSoupPuzzle[]
  /**
   * Undefined when the user has no open game; otherwise the lobby takes the id of the open game
   * from here.
   */
  readonly activeSession: TurtleSoupSummary | undefined
  readonly recentSessions: readonly TurtleSoupSummary[]
  /** The price of a new game, in energy. */
  readonly standardCost: number
  readonly maxQuestions: number
}

/**
 * The second spelling counts only if the first is null or missing: an `ownedByUser` of false is
 * kept.
 */
const readFriend = (friend: JsonObject): TurtleSoupFriend => ({
  ...readGameFriend(friend),
  isOwnedByUser: readTruthy(friend.ownedByUser ?? friend.owned_by_user),
})

/**
 * A missing title gets a placeholder, but `surface` gets none, so that `readTurtleSoupHome` can
 * leave out puzzles without a story.
 */
const readPuzzle = (puzzle: JsonObject): TurtleSoupPuzzle => ({
  key: requireId(pickText(puzzle, ['key', 'puzzleKey', 'puzzle_key'])),
  title: pickTextOr(puzzle, ['title'], '未命名汤面'),
  surface: pickTextOr(puzzle, ['surface', 'surfaceText', 'surface_text']),
})

const readSummary = (session: JsonObject): TurtleSoupSummary => ({
  id: requireId(session.id),
  agentName: pickTextOr(session, ['agentName', 'agent_name'], '智能体'),
  agentAvatarUrl: pickText(session, ['agentAvatarUrl', 'agent_avatar_url']),
  puzzleTitle: pickTextOr(session, ['puzzleTitle', 'puzzle_title'], '未解之汤'),
  status: pickTextOr(session, ['status']),
  questionCount: pickInt(session, ['questionCount', 'question_count']) ?? 0,
  maxQuestions: pickInt(session, ['maxQuestions', 'max_questions']) ?? 20,
})

export function readTurtleSoupHome(home: JsonObject): TurtleSoupHome {
  // Put into a list of one below, so that it is read just like the recent sessions. Taking `[0]`
  // gives undefined if that list comes out empty.
  const active = asJsonObject(home.activeSession ?? home.active_session)
  return {
    friends: readObjectList(home.friends, readFriend),
    // a puzzle without a story can't be played
    puzzles: readObjectList(home.puzzles, readPuzzle).filter(({ surface }) => surface),
    activeSession: readSideList(active && [active], readSummary)[0],
    recentSessions: readSideList(home.recentSessions ?? home.recent_sessions, readSummary),
    standardCost: pickInt(home, ['standardCost', 'standard_cost']) ?? 100,
    maxQuestions: pickInt(home, ['maxQuestions', 'max_questions']) ?? 20,
  }
}
