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
  /** The public agents. With `viewer`, without those of people who have blocked them or are blocked by them. */
  publicAgents(viewer?: Person): Agent[]
  /** Newest first. */
  posts: Map<string, Post>
  stories: Map<string, Story>
  /** Saved games of stories and cards, by the id of their conversation. */
  storySaves: Map<string, StorySave>
  chats: Chat[]
  /** Friends, groups and chats of the simulated phone. */
  phone: Phone
  /** Uploaded files, by the path under which they are served. */
  uploads: ReturnType<typeof uploadShelf>
  /** A new id, greater than all before. */
  nextId(): string
  /**
   * The agent with the id from a request. Refuses the request when there is none, or when this person may not see it:
   * it isn't public, they haven't made it, and they never talked with it.
   */
  agentFor(userId: string, id: string | undefined): Agent
  findChat(userId: string, agentId: string): Chat | undefined
  /** The chat of a person with an agent. If there is none yet, it begins with the agent's greeting. */
  chatOf(userId: string, agentId: string): Chat
}

const DAY = 24 * 60 * 60_000

const byId = <T extends { id: string }>(items: T[]) => new Map(items.map((item) => [item.id, item]))

/** Higher ids belong to records that are made while the stand-in runs. */
const LAST_SAMPLE_ID = 900_000
/** Whether a person or thing is part of the sample world, and not made by a visitor. */
export const isSample = ({ id }: { id: string }): boolean => Number(id) <= LAST_SAMPLE_ID
/** Sample people that nobody can sign in as. Their activity is invented, while that of everybody else is counted. */
export const isBackgroundPerson = ({ id }: { id: string }): boolean => Number(id) > 20_001 && Number(id) <= 20_012

type People = ReadonlyMap<string, Person>

/** Whether one of two people has blocked the other. Then neither sees what the other makes. */
export const isBlockBetween = (people: People, one: string, other: string): boolean =>
  Boolean(people.get(one)?.blocked.has(other) || people.get(other)?.blocked.has(one))

/** The people who may have seen what this author has made. */
export const visitorsOf = (people: People, authorId: string): Person[] =>
  [...people.values()].filter(
    (person) => isBackgroundPerson(person) && person.id !== authorId && !isBlockBetween(people, person.id, authorId),
  )

/** Makes a new world for each service, so that tests don't affect each other. */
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
        ({ status, authorId }) => status === undefined && !(viewer && isBlockBetween(people, viewer.id, authorId)),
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
