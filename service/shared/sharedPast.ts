import type { World } from '../world/makeWorld'
import type { Chat, ChatMessage } from '../world/records'
import { oneFor } from './oneFor'

type Line = Pick<ChatMessage, 'from' | 'createdAt'>

/** The senders and times of deleted messages, by person and agent. */
const wordlessIn = oneFor<World, Map<string, readonly Line[]>>(() => new Map())

const keyOf = (userId: string, agentId: string) => `${userId} ${agentId}`

/** Keeps the senders and times of deleted messages, because these still count, for example for the affinity. */
export function forgetWords(world: World, { userId, agentId }: Chat, messages: readonly ChatMessage[]): void {
  const known = wordlessIn(world)
  const key = keyOf(userId, agentId)
  const lines = messages.map(({ from, createdAt }) => ({ from, createdAt }))
  known.set(key, [...(known.get(key) ?? []), ...lines])
}

/** All messages that a user and an agent have ever exchanged, in all conversations. Deleted ones are included. */
export function linesBetween(world: World, userId: string, agentId: string): readonly Line[] {
  const chat = world.findChat(userId, agentId)
  const readable = chat?.archives?.flatMap(({ messages }) => messages) ?? chat?.messages ?? []
  return [...(wordlessIn(world).get(keyOf(userId, agentId)) ?? []), ...readable]
}

export const countSaid = (world: World, userId: string, agentId: string): number =>
  linesBetween(world, userId, agentId).filter(({ from }) => from === 'user').length
