import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { fetchEnergyOverview, sendCheckIn } from './api'
import type { EnergyOverview } from './energyOverview'

export { fetchEnergyOverview } from './api'
export { type EnergyOverview, parseEnergyOverview } from './energyOverview'

/**
 * Energy, coins and check-in of the user. Whatever spends or earns calls `refresh()` afterwards; `set` takes an overview
 * that came with another answer.
 */
export const energyOverview = perUser(() => asyncHolder<EnergyOverview>(fetchEnergyOverview))

const MOST_REWARD = 2 ** 31

/** A lost answer leaves the check-in done, and every further one is refused: the overview knows of it. */
async function findLostCheckIn(before: EnergyOverview | undefined): Promise<EnergyOverview | undefined> {
  if (before?.hasClaimedToday) return undefined
  await energyOverview.refresh()
  const { value, error } = energyOverview.state.get()
  return !error && value?.hasClaimedToday ? value : undefined
}

/** Today's check-in; answers the energy gained. */
export async function checkIn(): Promise<number> {
  const { value: before } = energyOverview.state.get()
  const user = session.generation()
  const overview = await sendCheckIn().catch(async (error) => {
    const found = user === session.generation() ? await findLostCheckIn(before) : undefined
    if (!found) throw error
    return found
  })
  if (user === session.generation()) energyOverview.set(overview)
  if (overview.lastCheckInReward > 0) return overview.lastCheckInReward
  return Math.min(Math.max(overview.energy - (before?.energy ?? overview.energy), 0), MOST_REWARD)
}
