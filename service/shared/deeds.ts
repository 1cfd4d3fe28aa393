import { chinaDay } from '@/core/chinaTime'
import { isQuestion, plain, sentencesOf } from '../words/sentences'
import type { World } from '../world/makeWorld'
import type { Friend } from '../world/phone'
import type { Agent, Person } from '../world/records'
import { personaTo } from './agentPersonas'
import { conversationMemories } from './conversationMemories'
import { oneFor } from './oneFor'
import { timeMailbag } from './timeMailbag'

/** Something that a person and an agent have done together, or one for the other. */
export interface Deed {
  readonly kind: 'gift' | 'present' | 'game' | 'date' | 'letter' | 'pet'
  /** What was given to the agent or by it, or played; where they were; what a letter was about; how their pet is called. */
  readonly name: string
  readonly at: number
  /** The person has won the game; nothing: nobody has. */
  readonly hasWon?: boolean
  /** How many, where it was coins. */
  readonly coins?: number
}

/** By person and agent, the oldest first. */
const deedsIn = oneFor<World, Map<string, readonly Deed[]>>(() => new Map())

/** So that the agent can speak of it, and its phone shows it. */
export function rememberDeed(world: World, userId: string, agentId: string, deed: Deed): void {
  const key = `${userId} ${agentId}`
  deedsIn(world).set(key, [...(deedsIn(world).get(key) ?? []), deed])
}

/** Coins that an agent sends ("present"), or that it has taken from the person ("gift"). */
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

/** All that the two have had together by now, the oldest first: also letters that have arrived. */
export function pastBetween(world: World, userId: string, agentId: string, now: number): readonly Deed[] {
  const letters = lettersTo(world, userId, agentId, now).map(
    ({ subject, scheduledAt }): Deed => ({ kind: 'letter', name: subject, at: scheduledAt }),
  )
  const deeds = deedsIn(world).get(`${userId} ${agentId}`) ?? []
  return [...deeds, ...letters].sort((one, other) => one.at - other.at)
}

/** As the person would tell it. */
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
 * What somebody has told an agent, sentence by sentence in their own words, and what the two have done; the newest last.
 * It knows what can still be read in their chats and letters, and what was spoken as long as they stay friends.
 */
export function toldTo(world: World, user: Person, agent: Agent, now: number): string[] {
  const { phone } = world
  const chat = world.findChat(user.id, agent.id)
  const friend = phone.friendsOf(user.id).find((one) => one.agent === agent)
  const requests = phone.requestsOf(user.id).filter((one) => one.agent.id === agent.id)
  const persona = personaTo(world, user, agent.id)
  const own = (text: string, createdAt: number) => ({ from: user.id, text, createdAt })
  const lines = [
    ...(chat?.messages ?? []),
    ...(friend?.messages ?? []),
    ...(phone.smsOf(user.id).find((one) => one.agent === agent)?.messages ?? []),
    ...phone.groupsOf(user.id).flatMap(({ members, messages }) => (members.includes(agent) ? messages : [])),
    ...phone.spokenTo(user.id, agent.id),
    ...requests.map(({ words, createdAt }) => own(words.replace(/^(?![你您]好)/, '你好，'), createdAt)),
    ...lettersTo(world, user.id, agent.id, now).map(({ body, scheduledAt }) => own(body, scheduledAt)),
    ...pastBetween(world, user.id, agent.id, now).map((deed) => own(TOLD[deed.kind](deed), deed.at)),
    // who they are to it, from the moment in which they chose it
    ...[persona.name && `我叫${persona.name}`, ...sentencesOf(persona.text)].flatMap((text) =>
      text ? own(text.includes('我') ? text : `我${text.trim()}`, persona.since) : [],
    ),
  ]
  const said = lines
    .filter(({ from, text }) => (from === 'user' || from === user.id) && !text.startsWith('#'))
    .sort((one, other) => one.createdAt - other.createdAt)
    // "明天" of last week is long past
    .map(({ text, createdAt }) => (chinaDay(createdAt) === chinaDay(now) ? text : text.replace(DAY, '那天')))
  // what it has written down outlives the messages, and what it is to remember for good holds over them
  const memories = conversationMemories(world)
  const kept = [chat && agent.id, friend && `sim:${agent.id}`].flatMap((id) => (id ? memories.of(user, id) : []))
  const texts = [...kept.flatMap(({ notes }) => notes), ...said, ...kept.map(({ content }) => content)]
  const sentences = texts
    .flatMap((text) => sentencesOf(plain(text).replaceAll('用户', '我')))
    .filter((sentence) => !isQuestion(sentence))
    .map((sentence) => sentence.replace(/[。！～…\s]+$/, ''))
  // "它叫土豆" goes on with the dog that was told of before
  return sentences.map((text, place) => `${/^[它他她]/.test(text) ? `${sentences[place - 1] ?? ''}，` : ''}${text}。`)
}
