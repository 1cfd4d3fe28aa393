import { chinaDay } from '@/core/chinaTime'
import { isQuestion, plain, sentencesOf } from '../words/sentences'
import type { World } from '../world/makeWorld'
import type { Friend } from '../world/phone'
import type { Agent, Person } from '../world/records'
import { personaTo } from './agentPersonas'
import type { Scope } from './company'
import { conversationMemories, openConversation } from './conversationMemories'
import { oneFor } from './oneFor'
import { timeMailbag } from './timeMailbag'

/** Something that a user and an agent have done together, or given each other. */
export interface Deed {
  readonly kind: 'gift' | 'present' | 'game' | 'date' | 'letter' | 'pet'
  /** The gift, the game, the place of the date, the subject of the letter, or the name of their pet. */
  readonly name: string
  readonly at: number
  /** Whether the user has won the game. Undefined for a draw. */
  readonly hasWon?: boolean
  /** The amount, if coins were given. */
  readonly coins?: number
}

/** By person and agent, the oldest first. */
const deedsIn = oneFor<World, Map<string, readonly Deed[]>>(() => new Map())

/** Notes a deed, so that the agent can speak of it and its phone shows it. */
export function rememberDeed(world: World, userId: string, agentId: string, deed: Deed): void {
  const key = `${userId} ${agentId}`
  deedsIn(world).set(key, [...(deedsIn(world).get(key) ?? []), deed])
}

/** Notes coins that the agent has sent ("present") or accepted from the user ("gift"). */
export const rememberCoins = (
  world: World,
  { userId, agent }: Friend,
  amount: number,
  at: number,
  kind: 'present' | 'gift' = 'present',
): void => rememberDeed(world, userId, agent.id, { kind, name: `${amount}虚拟币`, coins: amount, at })

const lettersTo = (world: World, userId: string, agentId: string, now: number) =>
  timeMailbag(world).filter(
    (one) => one.userId === userId && one.agent.id === agentId && !one.isCancelled && one.scheduledAt <= now,
  )

/** Returns everything that the two have done until now, including letters that have arrived. The oldest is first. */
export function pastBetween(world: World, userId: string, agentId: string, now: number): readonly Deed[] {
  const letters = lettersTo(world, userId, agentId, now).map(
    ({ subject, scheduledAt }): Deed => ({ kind: 'letter', name: subject, at: scheduledAt }),
  )
  const deeds = deedsIn(world).get(`${userId} ${agentId}`) ?? []
  return [...deeds, ...letters].sort((one, other) => one.at - other.at)
}

/** The deeds in the user's words. */
const TOLD: Readonly<Record<Deed['kind'], (deed: Deed) => string>> = {
  gift: ({ name }) => `我送给你${name}`,
  present: ({ name }) => `你送给我${name}`,
  game: ({ name, hasWon }) => `我们玩了${name}，${hasWon === undefined ? '没分出胜负' : hasWon ? '我赢了' : '我输了'}`,
  date: ({ name }) => `我们约会去了${name}`,
  letter: ({ name }) => `我给你写了信「${name}」`,
  pet: ({ name }) => `我们的猫叫${name}`,
}

const DAY = /[前昨今明后][天晚]/g

/**
 * Returns what the user has told an agent and what the two have done, sentence by sentence in the user's words. The
 * newest is last. Agents know what can still be read in chats and letters. They forget spoken words when the friendship
 * ends.
 */
export function toldTo(world: World, user: Person, agent: Agent, now: number, scope?: Scope): string[] {
  const { phone } = world
  const chat = world.findChat(user.id, agent.id)
  const friend = phone.friendsOf(user.id).find((one) => one.agent === agent)
  const groups = phone.groupsOf(user.id).filter(({ members }) => members.includes(agent))
  const requests = phone.requestsOf(user.id).filter((one) => one.agent.id === agent.id)
  const persona = personaTo(world, user, agent.id, scope)
  const talks = [
    chat && openConversation(chat),
    friend && `sim:${agent.id}`,
    ...groups.map(({ id }) => `sim-group:${id}`),
  ]
  const kept = talks.flatMap((id) => (id ? conversationMemories(world).of(user, id) : []))
  const own = (text: string, createdAt: number) => ({ from: user.id, text, createdAt })
  const lines = [
    ...(chat?.messages.filter(({ isReset }) => !isReset) ?? []),
    ...(friend?.messages ?? []),
    ...(phone.smsOf(user.id).find((one) => one.agent === agent)?.messages ?? []),
    ...groups.flatMap(({ messages }) => messages),
    ...phone.spokenTo(user.id, agent.id),
    ...requests.map(({ words, createdAt }) => own(words.replace(/^(?![你您]好)/, '你好，'), createdAt)),
    ...lettersTo(world, user.id, agent.id, now).map(({ body, scheduledAt }) => own(body, scheduledAt)),
    ...pastBetween(world, user.id, agent.id, now).map((deed) => own(TOLD[deed.kind](deed), deed.at)),
    // notes outlive the messages
    ...kept.flatMap(({ notes, corrected }) => notes.map((note) => own(note, corrected.get(note) ?? 0))),
    // the user's persona, from the time at which it was chosen
    ...[persona.name && `我叫${persona.name}`, ...sentencesOf(persona.text)].flatMap((text) =>
      text ? own(text.includes('我') ? text : `我${text.trim()}`, persona.since) : [],
    ),
  ]
  const said = lines
    .filter(({ from, text }) => (from === 'user' || from === user.id) && !text.startsWith('#'))
    .sort((one, other) => one.createdAt - other.createdAt)
    // "明天" in an older message doesn't mean tomorrow
    .map(({ text, createdAt }) => (chinaDay(createdAt) === chinaDay(now) ? text : text.replace(DAY, '那天')))
  // `content` comes last because it overrides everything
  const sentences = [...said, ...kept.map(({ content }) => content)]
    .flatMap((text) => sentencesOf(plain(text).replaceAll('用户', '我')))
    .filter((sentence) => !isQuestion(sentence))
    .map((sentence) => sentence.replace(/[。！～…\s]+$/, ''))
  // "它叫土豆" is about the dog in the sentence before
  return sentences.map((text, place) => `${/^[它他她]/.test(text) ? `${sentences[place - 1] ?? ''}，` : ''}${text}。`)
}
