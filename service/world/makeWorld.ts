import { refuse } from '../http/answers'
import type { StorySave } from '../shared/storySave'
import { makeAgents, makeChats, makePeople, makePosts, makeStories, startChat } from './makeSamples'
import { openPhone, type Phone } from './phone'
import type { Agent, AgentDraft, Chat, Person, Post, Story } from './records'
import { sampleComments } from './sampleComments'
import { fillPhone } from './samplePhone'
import { uploadShelf } from './uploadShelf'

export interface World {
  people: Map<string, Person>
  agents: Map<string, Agent>
  agentDrafts: Map<string, AgentDraft>
  /** Those that everybody may see; for somebody without those of people from whom a block keeps them apart. */
  publicAgents(viewer?: Person): Agent[]
  /** Newest first. */
  posts: Map<string, Post>
  stories: Map<string, Story>
  /** What people have played of stories and cards, by conversation id. */
  storySaves: Map<string, StorySave>
  chats: Chat[]
  /** Friends, groups and chats of the phone inside the app. */
  phone: Phone
  /** Uploaded files, by the path under which they are served. */
  uploads: ReturnType<typeof uploadShelf>
  /** A new id, greater than all before. */
  nextId(): string
  /**
   * For whatever a request names by its id. Refuses it when there is no such agent, and when that is hidden from this
   * person: it isn't public, they haven't made it, and never talked with it.
   */
  agentFor(userId: string, id: string | undefined): Agent
  findChat(userId: string, agentId: string): Chat | undefined
  /** The chat of the two, begun with the agent's greeting when there is none yet. */
  chatOf(userId: string, agentId: string): Chat
}

const DAY = 24 * 60 * 60_000

const byId = <T extends { id: string }>(items: T[]) => new Map(items.map((item) => [item.id, item]))

/** Ids beyond it belong to what people make while the stand-in runs. */
const LAST_SAMPLE_ID = 900_000
/** Who or what was there before anybody came: it has a past. */
export const isSample = ({ id }: { id: string }): boolean => Number(id) <= LAST_SAMPLE_ID
/** Nobody signs in as one of them: how much they talk and pay is made up. Of everybody else it is counted. */
export const isExtra = ({ id }: { id: string }): boolean => Number(id) > 20_001 && Number(id) <= 20_012

type People = ReadonlyMap<string, Person>

/** One of them has blocked the other: neither meets what the other makes. */
export const areApart = (people: People, one: string, other: string): boolean =>
  Boolean(people.get(one)?.blocked.has(other) || people.get(other)?.blocked.has(one))

/** Those of them who may have come across what this person made. */
export const visitorsOf = (people: People, authorId: string): Person[] =>
  [...people.values()].filter(
    (person) => isExtra(person) && person.id !== authorId && !areApart(people, person.id, authorId),
  )

/** A fresh copy for each service, so that one test never meets the traces of another. */
export function makeWorld(clock: () => number): World {
  const now = clock()
  let lastId = LAST_SAMPLE_ID
  const nextId = () => String(++lastId)

  const people = byId(makePeople(now, clock))
  const visitors = new Map([...people.keys()].map((id) => [id, visitorsOf(people, id).map((person) => person.id)]))
  const visitorsTo = (authorId: string) => visitors.get(authorId) ?? []
  const agents = byId(makeAgents(now, visitorsTo))
  const agentNamed = (name: string) => [...agents.values()].find((agent) => agent.name === name) as Agent

  const beginning = { now, nextId }
  const posts = byId(makePosts(beginning, agentNamed))
  const stories = byId(makeStories(now, agentNamed))
  for (const { status, authorId, createdAt: since, comments, ...agent } of agents.values())
    if (!status) comments.push(...sampleComments({ ...agent, since }, visitorsTo(authorId), now, nextId))
  for (const { id, title: name, authorId, updatedAt, comments } of stories.values()) {
    const since = updatedAt - 30 * DAY
    comments.push(...sampleComments({ id, name, kind: 'STORY', since }, visitorsTo(authorId), now, nextId))
  }

  const chats = makeChats(beginning, agentNamed)

  const findChat = (userId: string, agentId: string) =>
    chats.find((chat) => chat.userId === userId && chat.agentId === agentId)
  const agentFor = (userId: string, id = ''): Agent => {
    const agent = agents.get(id)
    if (agent && people.get(agent.authorId)?.blocked.has(userId))
      throw refuse(40331, '你已被作者拉黑，暂时见不到 TA 的智能体')
    const isKnown = agent && (!agent.status || agent.authorId === userId || findChat(userId, id))
    if (!isKnown) throw refuse(404, '智能体不存在')
    return agent
  }
  const surroundings = { agents, nextId, now: clock }
  const phone = openPhone(surroundings)
  fillPhone(phone, surroundings)

  return {
    people,
    agents,
    agentDrafts: new Map(),
    publicAgents: (viewer) =>
      [...agents.values()].filter(
        ({ status, authorId }) => status === undefined && !(viewer && areApart(people, viewer.id, authorId)),
      ),
    posts,
    stories,
    storySaves: new Map(),
    chats,
    phone,
    uploads: uploadShelf(),
    nextId,
    agentFor,
    findChat,
    chatOf(userId, agentId) {
      const known = findChat(userId, agentId)
      if (known) return known
      const chat = startChat(userId, agentFor(userId, agentId), clock(), nextId())
      chats.push(chat)
      return chat
    },
  }
}
