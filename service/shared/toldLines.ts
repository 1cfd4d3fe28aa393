import { chinaDay } from '@/core/chinaTime'
import { sentencesOf } from '../words/sentences'
import type { Told } from '../words/told'
import type { World } from '../world/makeWorld'
import type { PhoneMessage } from '../world/phone'
import type { Agent, Person } from '../world/records'
import { personaTo } from './agentPersonas'
import { conversationMemories } from './conversationMemories'
import { timeMailbag } from './timeMailbag'

type Line = Pick<PhoneMessage, 'from' | 'text' | 'createdAt'>

/**
 * What somebody has told an agent, the oldest first; whom they chose to be is told in the moment in which they chose it.
 * It knows what can still be read in their chats and letters, and what was spoken on the phone as long as they stay friends:
 * words that were deleted, with a friend or alone, are forgotten, but for what it has written down.
 */
export function toldTo(state: World, user: Person, agent: Agent, now: number): Told[] {
  const { phone } = state
  const chat = state.findChat(user.id, agent.id)
  const friend = phone.friendsOf(user.id).find((one) => one.agent === agent)
  // who asks to be a friend greets: "我是宋小雨" is a name then
  const introductions = phone
    .requestsOf(user.id)
    .filter((one) => one.agent.id === agent.id)
    .map(({ words, createdAt }) => ({ from: 'user', text: words.replace(/^(?![你您]好)/, '你好，'), createdAt }))
  const talks: ({ messages: readonly Line[] } | undefined)[] = [
    chat,
    friend,
    phone.smsOf(user.id).find((one) => one.agent === agent),
    ...phone.groupsOf(user.id).filter(({ members }) => members.includes(agent)),
  ]
  const letters = timeMailbag(state)
    .filter((one) => one.userId === user.id && one.agent.id === agent.id && !one.isCancelled && one.scheduledAt <= now)
    .map(({ body, scheduledAt }) => ({ from: 'user', text: body, createdAt: scheduledAt }))
  const said = [
    ...introductions,
    ...letters,
    ...talks.flatMap((talk) => talk?.messages ?? []),
    ...phone.spokenTo(user.id, agent.id),
  ]
    .filter(({ from, text }) => text && (from === 'user' || from === user.id))
    .map(({ text, createdAt }) => ({ text, createdAt, daysAgo: chinaDay(now) - chinaDay(createdAt) }))
  const persona = personaTo(state, user, agent.id)
  const written = [persona.name && `我叫${persona.name}`, ...sentencesOf(persona.text)].flatMap((text, place) =>
    text
      ? {
          text: text.includes('我') ? text : `我${text.trim()}`,
          createdAt: persona.since,
          daysAgo: 0,
          ...(place === 0 ? { name: persona.name } : {}),
        }
      : [],
  )
  const lines = [...written, ...said].sort((one, other) => one.createdAt - other.createdAt)
  // what it is to remember for good holds over what was only said
  const memories = conversationMemories(state)
  const kept = [chat && agent.id, friend && `sim:${agent.id}`].flatMap((id) => (id ? memories.of(user, id) : []))
  const remind = (text: string) => ({ text: text.replaceAll('用户', '我'), daysAgo: 0 })
  return [...kept.flatMap(({ notes }) => notes.map(remind)), ...lines, ...kept.map(({ content }) => remind(content))]
}
