/*
 * Turns the server's loosely typed answer into an `ActivityBoard` and keeps one board for the
 * chosen period. `createActivityBoard` gets its loader from the caller, so the same holder can
 * serve different sources. The loader reads the period at the moment a load starts, which is why a
 * change sets the period first, then resets the board and loads again.
 */
import { pickTextOr, readUnlessNo } from '@/core/fields'
import { type AsyncHolder, asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { type JsonObject, readInt, readObjectList, readOptionalInt, readText } from '@/core/json'
import { haptic } from '@/platform/phone'
import { isDeletedUserName } from '@/shared/people/deletedUser'
import { readTitleFromRecord, type UserTitle } from '@/shared/titles/userTitle'

export interface ActivityEntry {
  readonly rank: number
  readonly userId: string
  readonly name: string
  readonly avatarUrl: string
  readonly frameId: string
  readonly frameUrl: string
  readonly title: UserTitle | undefined
  readonly activity: number
  /** The account was deleted, so it has neither a picture nor a page. */
  readonly isDeleted: boolean
}

/** The people who are most active with an agent. */
export interface ActivityBoard {
  readonly agentName: string
  readonly agentAvatarUrl: string
  readonly contributors: number
  /** Undefined if the user isn't on the board. */
  readonly ownRank: number | undefined
  readonly ownActivity: number
  /** Whether others can see the user's rank. */
  readonly isOwnRankPublic: boolean
  readonly entries: readonly ActivityEntry[]
}

function readEntry(object: JsonObject): ActivityEntry {
  const name = readText(object.user_name, '神秘旅客')
  // The name decides whether an account counts as deleted. If it does, the ids, pictures and title
  // are blanked even if the server sent them, while rank, name and activity stay.
  const isDeleted = isDeletedUserName(name)
  const unlessDeleted = (value: unknown) => (isDeleted ? '' : readText(value))
  return {
    rank: readInt(object.rank),
    userId: unlessDeleted(object.user_id),
    name,
    avatarUrl: unlessDeleted(object.avatar_url),
    frameId: unlessDeleted(object.avatar_frame_key),
    frameUrl: unlessDeleted(object.avatar_frame_url),
    title: isDeleted ? undefined : readTitleFromRecord(object),
    activity: readInt(object.activity_value),
    isDeleted,
  }
}

/** Never throws. Missing values get defaults. */
export function readActivityBoard(object: JsonObject): ActivityBoard {
  // A missing rank becomes 0 here, and anything below 1 becomes undefined further down. So 0 and a
  // missing value both mean that the user isn't on the board, while '3' gives 3.
  const ownRank = readOptionalInt(object.current_user_rank) ?? 0
  return {
    agentName: pickTextOr(object, ['model_name'], '智能体'),
    agentAvatarUrl: readText(object.model_avatar_url),
    contributors: readInt(object.total_contributors),
    ownRank: ownRank < 1 ? undefined : ownRank,
    ownActivity: readInt(object.current_user_activity),
    isOwnRankPublic: readUnlessNo(object.current_user_rank_public),
    entries: readObjectList(object.items, readEntry),
  }
}

export type BoardPeriod = 'month' | 'all'

export interface ActivityBoardHolder {
  readonly board: AsyncHolder<ActivityBoard>
  readonly period: Watchable<BoardPeriod>
  /** If a load is already running, waits for it instead of starting another one. */
  refresh(): Promise<void>
  choosePeriod(period: BoardPeriod): void
}

export function createActivityBoard(load: (period: BoardPeriod) => Promise<ActivityBoard>): ActivityBoardHolder {
  const period = stateHolder<BoardPeriod>('month')
  const board = asyncHolder(() => load(period.get()))
  let running = Promise.resolve()
  const refresh = () => {
    // Callers that come during a load get the promise of that load, so two refreshes in a row ask
    // the server once.
    if (!board.state.get().loading) running = board.refresh()
    return running
  }
  return {
    board,
    period,
    refresh,
    choosePeriod(next) {
      // Choosing the current period again gives no haptic and keeps the loaded board.
      if (next === period.get()) return
      haptic('selection')
      period.set(next)
      // Must come before the refresh. Otherwise a load for the old period could still count as
      // running, and `refresh` would return it instead of asking for the new one.
      board.reset()
      void refresh()
    },
  }
}
