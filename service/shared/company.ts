import type { World } from '../world/makeWorld'
import type { Person } from '../world/records'
import { oneFor } from './oneFor'

/** Where an agent keeps the user company: in the chat ("ORDINARY"), or in the simulated phone's messenger ("SIM"). */
export type Scope = 'ORDINARY' | 'SIM'

const UNSET = {
  /** The agent knows the time. */
  real_time: false,
  morning_enabled: false,
  morning_time: '08:00',
  night_enabled: false,
  night_time: '22:30',
}

/** How many messages a day agents send on their own. */
export const FREQUENCIES: Record<string, number> = { RELAXED: 1, BALANCED: 2, CLOSE: 4 }

/** Whether and when the agent sends messages on its own. */
interface Proactive {
  enabled: boolean
  frequencyCode: string
  pausedReason?: string
  nextAt?: number
  wroteAt?: number
}

export interface Company {
  readonly user: Person
  readonly agentId: string
  readonly scope: Scope
  readonly setting: typeof UNSET
  readonly proactive: Proactive
}

function openCompany(world: World) {
  const known = new Map<string, Company>()
  /** Settings for the messenger end with the friendship. */
  const keyOf = ({ id }: Person, scope: Scope, agentId: string) =>
    [id, scope, agentId, scope === 'SIM' ? world.phone.friendshipOf(id, agentId) : ''].join('|')
  return {
    of(user: Person, scope: Scope, agentId: string): Company {
      const key = keyOf(user, scope, agentId)
      const company = known.get(key) ?? {
        user,
        scope,
        agentId,
        setting: { ...UNSET },
        proactive: { enabled: false, frequencyCode: 'BALANCED' },
      }
      known.set(key, company)
      return company
    },
    /** Without deleted agents and ended friendships. */
    all: () =>
      [...known].flatMap(([key, company]) => {
        const { user, scope, agentId } = company
        const isFriend = world.phone.friendsOf(user.id).some(({ agent }) => agent.id === agentId)
        const isThere = scope === 'SIM' ? isFriend && key === keyOf(user, scope, agentId) : world.agents.has(agentId)
        return isThere ? company : []
      }),
  }
}

/** How agents keep each user company: with greetings, and with messages on their own. */
export const companyIn = oneFor(openCompany)
