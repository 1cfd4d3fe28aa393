import type { Deed } from '../words/between'
import { readTransferCard } from '../world/coinTransfers'
import type { World } from '../world/makeWorld'
import type { PhoneMessage } from '../world/phone'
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

/** Coins that the agent has sent, and that didn't go back. */
function readPresent(message: PhoneMessage): DatedDeed | [] {
  const card = readTransferCard(message)
  const isKept = card?.transferFromType === 'AGENT' && ['WAITING', 'ACCEPTED'].includes(card.transferStatus)
  return isKept ? { kind: 'present', name: `${card.amount}虚拟币`, at: message.createdAt } : []
}

/** All that the two have had together by now, the oldest first: also what stands in their chat, and letters that have arrived. */
export function pastBetween(world: World, userId: string, agentId: string, now: number): readonly DatedDeed[] {
  const friend = world.phone.friendsOf(userId).find(({ agent }) => agent.id === agentId)
  const letters = timeMailbag(world)
    .filter((one) => one.userId === userId && one.agent.id === agentId && !one.isCancelled && one.scheduledAt <= now)
    .map(({ subject, scheduledAt }): DatedDeed => ({ kind: 'letter', name: subject, at: scheduledAt }))
  const presents = friend?.messages.flatMap(readPresent) ?? []
  return [...deedsBetween(world, userId, agentId), ...presents, ...letters].sort((one, other) => one.at - other.at)
}
