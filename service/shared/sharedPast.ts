import type { World } from '../world/makeWorld'
import type { Chat, ChatMessage } from '../world/records'
import { oneFor } from './oneFor'

type Line = Pick<ChatMessage, 'from' | 'createdAt'>

/** Lines whose words are gone, by person and agent. */
const wordlessIn = oneFor<World, Map<string, readonly Line[]>>(() => new Map())

const keyOf = (userId: string, agentId: string) => `${userId} ${agentId}`

/** What people delete are words: that they were said still counts in what the two have had together. */
export function forgetWords(world: World, { userId, agentId }: Chat, messages: readonly ChatMessage[]): void {
  const known = wordlessIn(world)
  const key = keyOf(userId, agentId)
  const lines = messages.map(({ from, createdAt }) => ({ from, createdAt }))
  known.set(key, [...(known.get(key) ?? []), ...lines])
}

/** All that somebody and an agent have ever said to each other, in every conversation. */
export function linesBetween(world: World, userId: string, agentId: string): readonly Line[] {
  const chat = world.findChat(userId, agentId)
  const readable = chat?.archives?.flatMap(({ messages }) => messages) ?? chat?.messages ?? []
  return [...(wordlessIn(world).get(keyOf(userId, agentId)) ?? []), ...readable]
}

export const countSaid = (world: World, userId: string, agentId: string): number =>
  linesBetween(world, userId, agentId).filter(({ from }) => from === 'user').length
