import { chinaDay } from '@/core/chinaTime'
import { sentencesOf } from '../words/sentences'
import type { Told } from '../words/told'
import type { World } from '../world/makeWorld'
import type { PhoneMessage } from '../world/phone'
import type { Agent, Person } from '../world/records'
import { conversationMemories } from './conversationMemories'

type Line = Pick<PhoneMessage, 'from' | 'text' | 'createdAt'>

/**
 * What somebody has told an agent, the oldest first; before all of it stands who they say they are to everybody. It knows
 * what can still be read in one of their chats, and what was spoken on the phone as long as they stay friends: words that
 * were deleted, with a friend or alone, are forgotten.
 */
export function toldTo(state: World, user: Person, agent: Agent, now: number): Told[] {
  const { phone } = state
  const chat = state.findChat(user.id, agent.id)
  const friend = phone.friendsOf(user.id).find((one) => one.agent === agent)
  const talks: ({ messages: readonly Line[] } | undefined)[] = [
    chat,
    friend,
    phone.smsOf(user.id).find((one) => one.agent === agent),
    ...phone.groupsOf(user.id).filter(({ members }) => members.includes(agent)),
  ]
  const lines = [...talks.flatMap((talk) => talk?.messages ?? []), ...phone.spokenTo(user.id, agent.id)]
    .filter(({ from, text }) => text && (from === 'user' || from === user.id))
    .sort((one, other) => one.createdAt - other.createdAt)
    .map(({ text, createdAt }) => ({ text, daysAgo: chinaDay(now) - chinaDay(createdAt) }))
  const profile = user.personas.find(({ is_active }) => is_active)?.persona_prompt ?? ''
  const written = sentencesOf(profile).map((text) => (text.includes('我') ? text : `我${text.trim()}`))
  // what it is to remember for good holds over what was only said
  const memories = conversationMemories(state)
  const kept = [chat && agent.id, friend && `sim:${agent.id}`].flatMap((id) =>
    id ? memories.of(user, id).content : [],
  )
  const always = (texts: readonly string[]) => texts.map((text) => ({ text, daysAgo: 0 }))
  return [...always(written), ...lines, ...always(kept.map((text) => text.replaceAll('用户', '我')))]
}
