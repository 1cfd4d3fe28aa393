import { router } from '@/core/router'
import type { LeaderboardAgent } from '@/shared/records/references'
import { ActivityBoardPage } from './ActivityBoardPage'
import type { ActivityBoard } from './activityBoard'
import { fetchMessengerContributors } from './api'

/**
 * The board of an agent in the phone's messenger, which knows no months. `load` is for whoever counts in another way; the
 * board of the square has a location, "/modelActivityLeaderboard".
 */
export async function openActivityBoard(
  agent: LeaderboardAgent,
  load: (agentId: string) => Promise<ActivityBoard> = fetchMessengerContributors,
): Promise<void> {
  await router.pushPage(<ActivityBoardPage agent={agent} load={() => load(agent.agentId)} />)
}
