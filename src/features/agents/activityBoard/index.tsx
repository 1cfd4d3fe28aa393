import { router } from '@/core/router'
import type { LeaderboardAgent } from '@/shared/records/references'
import { ActivityBoardPage } from './ActivityBoardPage'
import type { ActivityBoard } from './activityBoard'
import { fetchMessengerContributors } from './api'

/**
 * Opens the board of an agent in the phone's messenger, which has no months. Pass `load` if the activity is counted in
 * another way. Ordinary agents have their board at "/modelActivityLeaderboard".
 */
export async function openActivityBoard(
  agent: LeaderboardAgent,
  load: (agentId: string) => Promise<ActivityBoard> = fetchMessengerContributors,
): Promise<void> {
  await router.pushPage(<ActivityBoardPage agent={agent} load={() => load(agent.agentId)} />)
}
