import { stateHolder } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'
import { createPaidLobby } from '../games'
import { fetchLandlordHome, startLandlordMatch } from './api'
import type { LandlordHome } from './landlordHome'
import type { LandlordMatch } from './landlordMatch'

export const TITLE = '斗地主'
export const OPPONENTS = 2

const say = (text: string) => showSnack(text, { color: '#7a2230' })

/** Returns the selected opponents who are still friends of the user. */
export const findOpponents = ({ friends }: LandlordHome, picked: readonly string[]) =>
  picked.filter((id) => friends.some(({ agentId }) => agentId === id))

export function createLandlordLobby(page: Pick<Page, 'alive' | 'onClose'>) {
  const picked = stateHolder<readonly string[]>([])
  const lobby = createPaidLobby<LandlordHome, readonly string[], LandlordMatch>(page, {
    title: TITLE,
    load: fetchLandlordHome,
    readCost: ({ sessionCost }) => sessionCost,
    // an open match has its own button, so the main button doesn't continue it
    findOpenId: () => undefined,
    listIds: ({ active, recent }) => [...recent, ...(active ? [active] : [])].map(({ id }) => id),
    // the opponents are selected on the page, and the main button contains the price
    async choose(home) {
      const opponents = findOpponents(home, picked.get())
      return opponents.length === OPPONENTS ? opponents : undefined
    },
    keyOf: (opponents) => opponents.join(),
    start: startLandlordMatch,
    // there is only one match at a time, which the page finds by itself
    show: () => router.push('/simDoudizhuTable'),
    say,
  })
  return {
    ...lobby,
    picked,
    /** A third opponent replaces the first one. */
    toggle(agentId: string) {
      haptic('selection')
      picked.set((ids) =>
        ids.includes(agentId) ? ids.filter((id) => id !== agentId) : [...ids, agentId].slice(-OPPONENTS),
      )
    },
  }
}
