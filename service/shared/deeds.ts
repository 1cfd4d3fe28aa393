import type { Deed } from '../words/between'
import type { World } from '../world/makeWorld'
import type { Friend } from '../world/phone'
import { oneFor } from './oneFor'
import { timeMailbag } from './timeMailbag'

type DatedDeed = Deed & { readonly at: number }

/** What people and agents have done together, by the two; the oldest first. */
const deedsIn = oneFor<World, Map<string, readonly DatedDeed[]>>(() => new Map())

const keyOf = (userId: string, agentId: string) => `${userId} ${agentId}`

/** So that the agent can speak of it: gifts, games that have ended, dates. */
export function rememberDeed(world: World, userId: string, agentId: string, deed: DatedDeed): void {
  const deeds = [...deedsBetween(world, userId, agentId), deed].sort((one, other) => one.at - other.at)
  deedsIn(world).set(keyOf(userId, agentId), deeds)
}

const deedsBetween = (world: World, userId: string, agentId: string): readonly DatedDeed[] =>
  deedsIn(world).get(keyOf(userId, agentId)) ?? []

/** Coins that an agent sends ("present"), or that it has taken from the person ("gift"). */
export const rememberCoins = (
  world: World,
  { userId, agent }: Friend,
  amount: number,
  at: number,
  kind: 'present' | 'gift' = 'present',
): void => rememberDeed(world, userId, agent.id, { kind, name: `${amount}虚拟币`, coins: amount, at })

/** All that the two have had together by now, the oldest first: also letters that have arrived. */
export function pastBetween(world: World, userId: string, agentId: string, now: number): readonly DatedDeed[] {
  const letters = timeMailbag(world)
    .filter((one) => one.userId === userId && one.agent.id === agentId && !one.isCancelled && one.scheduledAt <= now)
    .map(({ subject, scheduledAt }): DatedDeed => ({ kind: 'letter', name: subject, at: scheduledAt }))
  return [...deedsBetween(world, userId, agentId), ...letters].sort((one, other) => one.at - other.at)
}
