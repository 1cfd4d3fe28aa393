import { onAppLifecycle } from '@/core/appLife'
import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { session } from '@/core/session'
import { fetchEnergyOverview, sendCheckIn } from './api'
import type { EnergyOverview } from './energyOverview'

export { fetchEnergyOverview } from './api'
export { type EnergyOverview, parseEnergyOverview } from './energyOverview'

/**
 * The user's energy, coins and check-in. Call `refresh()` when they may have changed, or `set` if an answer contains
 * the new overview.
 */
export const energyOverview = perUser(() => asyncHolder<EnergyOverview>(fetchEnergyOverview))

/**
 * For pages that load energy or coins together with other data. Calls `renew` when a payment or a reward has arrived, and
 * whenever the user returns to the app. `shown` returns what the page shows.
 */
export function followBalances(
  page: Pick<Page, 'onClose'>,
  shown: () => { energy?: number | undefined; coins?: number | undefined },
  renew: () => unknown,
) {
  page.onClose(onAppLifecycle((life) => life === 'resumed' && void renew()))
  page.onClose(
    energyOverview.state.watch(({ value: overview }) => {
      if (!overview) return
      const { energy = overview.energy, coins = overview.accountBalance } = shown()
      if (energy !== overview.energy || coins !== overview.accountBalance) void renew()
    }),
  )
}

const MOST_REWARD = 2 ** 31

/**
 * If the answer was lost, the check-in may have been done. The service refuses a second one, so this looks into the
 * overview.
 */
async function findLostCheckIn(before: EnergyOverview | undefined): Promise<EnergyOverview | undefined> {
  if (before?.hasClaimedToday) return undefined
  await energyOverview.refresh()
  const { value, error } = energyOverview.state.get()
  return !error && value?.hasClaimedToday ? value : undefined
}

/** Does today's check-in and returns the gained energy. */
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
