import type { Deed } from '../words/between'
import type { World } from '../world/makeWorld'
import { oneFor } from './oneFor'

type DatedDeed = Deed & { readonly at: number }

/** What people and agents have done together, by the two; the oldest first. */
const deedsIn = oneFor<World, Map<string, readonly DatedDeed[]>>(() => new Map())

const keyOf = (userId: string, agentId: string) => `${userId} ${agentId}`

/** So that the agent can speak of it: gifts, games that have ended, dates. */
export function rememberDeed(world: World, userId: string, agentId: string, deed: DatedDeed): void {
  const deeds = [...deedsBetween(world, userId, agentId), deed].sort((one, other) => one.at - other.at)
  deedsIn(world).set(keyOf(userId, agentId), deeds)
}

export const deedsBetween = (world: World, userId: string, agentId: string): readonly DatedDeed[] =>
  deedsIn(world).get(keyOf(userId, agentId)) ?? []
