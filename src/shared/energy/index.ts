import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { fetchEnergyOverview, sendCheckIn } from './api'
import type { EnergyOverview } from './energyOverview'

export { fetchEnergyOverview } from './api'
export { type EnergyOverview, type EnergyTask, parseEnergyOverview } from './energyOverview'

/**
 * Energy, coins and check-in of the user. Whatever spends or earns calls `refresh()` afterwards; `set` takes an overview
 * that came with another answer.
 */
export const energyOverview = perUser(() => asyncHolder<EnergyOverview>(fetchEnergyOverview))

const MOST_REWARD = 2 ** 31

/** Today's check-in; answers the energy gained. */
export async function checkIn(): Promise<number> {
  const { value: before } = energyOverview.state.get()
  const user = session.generation()
  const overview = await sendCheckIn()
  if (user === session.generation()) energyOverview.set(overview)
  if (overview.lastCheckInReward > 0) return overview.lastCheckInReward
  return Math.min(Math.max(overview.energy - (before?.energy ?? overview.energy), 0), MOST_REWARD)
}
