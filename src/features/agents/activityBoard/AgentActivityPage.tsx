/*
 * Shows the activity board of the agent from the route, with a choice of periods.
 */
import type { ScreenProps } from '@/core/router'
import { ActivityBoardPage } from './ActivityBoardPage'
import { fetchActivityBoard } from './api'

export default function AgentActivityPage({ agent }: ScreenProps<'/modelActivityLeaderboard'>) {
  return <ActivityBoardPage agent={agent} load={(period) => fetchActivityBoard(agent.agentId, period)} hasPeriods />
}
