import { refuse } from '../http/answers'
import type { StorySave } from '../shared/storySave'
import { chanceOf } from './chance'
import { openPhone, type Phone } from './phone'
import type { SceneName } from './pictures/scenes'
import { samplePlot } from './plots'
import { openPurse } from './purse'
import type { Agent, AgentDraft, Chat, Comment, Person, Post, Story } from './records'
import { AGENTS } from './sampleAgents'
import { sampleComments } from './sampleComments'
import { PEOPLE, type PersonSketch } from './samplePeople'
import { PERSONAS } from './samplePersonas'
import { fillPhone } from './samplePhone'
import { CHATS, POSTS } from './samplePosts'
import { STORIES } from './sampleStories'
import { uploadShelf } from './uploadShelf'
import { writtenAt } from './writtenAt'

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

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR
/** So much people say to an agent on average. */
const LINES_EACH = 6

/** The main color of each place, for the page around a picture. */
const COLORS: Record<SceneName, string> = {
  sea: '#14264A',
  hills: '#4B4A74',
  city: '#2A1F52',
  rain: '#1F3242',
  lanterns: '#4A1E2C',
  forest: '#12332F',
  space: '#171838',
  study: '#3D2618',
  blossom: '#7A6A92',
  snow: '#41587F',
  dunes: '#6B3A58',
  deep: '#0E4560',
  lights: '#3B2870',
}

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

  const people = byId(
    PEOPLE.map(({ energy = 100, blocks = [], ...sketch }, index): Person => {
      const chance = chanceOf(sketch.id)
      const displayId = String(66_210 + index * 37)
      const known = PEOPLE.slice(0, 12).filter(({ id }) => id !== sketch.id && chance.between(0, 1) < 0.4)
      const isApart = (other: PersonSketch) => blocks.includes(other.id) || other.blocks?.includes(sketch.id)
      return {
        ...sketch,
        personas: sketch.id === '20001' ? PERSONAS.map((persona) => ({ ...persona })) : [],
        purse: openPurse({ energy, copper: 260, virtual: 1800, voice: 600 }, clock),
        displayId,
        account: `lt${displayId}`,
        password: sketch.phone && 'lanting1',
        avatarUrl: `/media/people/${sketch.id}.jpg`,
        follows: new Set(known.filter((other) => !isApart(other)).map(({ id }) => id)),
        blocked: new Map(blocks.map((id, place) => [id, now - (place * 34 + 3) * DAY])),
        // before anything that they have made
        createdAt: now - Math.round(chance.between(310, 900)) * DAY,
      }
    }),
  )

  const visitors = new Map([...people.keys()].map((id) => [id, visitorsOf(people, id).map((person) => person.id)]))
  const visitorsTo = (authorId: string) => visitors.get(authorId) ?? []
  const agents = byId(
    AGENTS.map(({ scene, looks, author, kind = 'STANDARD', reviews, ...sketch }, index): Agent => {
      const id = String(10_001 + index)
      const chance = chanceOf(sketch.name)
      const authorId = author ?? String(20_001 + (index % 12))
      // nobody but its author has ever seen one that isn't public
      const isSeen = !sketch.status
      const likes = isSeen ? Math.round(chance.between(3, 110) ** 2) : 0
      const connections = Math.round(likes * chance.between(6, 30))
      const createdAt = now - (isSeen ? Math.round(chance.between(2, 300)) : 3) * DAY
      const likers = [
        ...(index % 5 === 0 ? ['20001'] : []),
        ...visitorsTo(authorId).filter((_, place) => (index + place) % 4 > 0),
      ].filter(() => isSeen)
      return {
        ...sketch,
        id,
        kind,
        authorId,
        avatarUrl: `/media/agents/${id}-face.jpg`,
        pictureUrl: `/media/agents/${id}.jpg`,
        videoUrl: scene === 'space' ? '/media/videos/lights.mp4' : undefined,
        portrait: { scene, looks },
        reviewNotes: reviews?.map(({ hoursAgo, ...note }) => ({ ...note, at: now - hoursAgo * HOUR })),
        color: COLORS[scene],
        likedBy: new Map(
          likers.map((person) => [person, createdAt + ((now - createdAt) * chance.between(0, 1000)) / 1001]),
        ),
        likes,
        connections,
        lines: connections * LINES_EACH,
        pastLines: connections * LINES_EACH,
        createdAt,
        comments: [],
      }
    }),
  )
  const agentNamed = (name: string) => [...agents.values()].find((agent) => agent.name === name) as Agent

  const makeComments = (lines: [string, string][], since: number): Comment[] => {
    const comments: Comment[] = []
    for (const [index, [authorId, line]] of lines.entries()) {
      const text = line.replace(/^↳ /, '')
      const createdAt = since + (index + 1) * 11 * MINUTE
      const comment: Comment = { id: nextId(), authorId, text, createdAt, likedBy: new Map(), replies: [] }
      if (text === line) comments.push(comment)
      else comments.at(-1)?.replies.push(comment)
    }
    return comments
  }
  const posts = byId(
    POSTS.map(({ author, scene, agent, poll, hoursAgo, hour, comments, ...sketch }): Post => {
      const createdAt = writtenAt({ hoursAgo, hour }, now)
      const id = nextId()
      return {
        ...sketch,
        id,
        authorId: author,
        pictureUrl: scene && `/media/scenes/${scene}-${id}.jpg`,
        agentId: agentNamed(agent).id,
        poll: poll && { ...poll, counts: poll.options.map((_, index) => 41 + index * 17), votes: new Map() },
        likedBy: new Map(),
        comments: makeComments(comments, createdAt),
        createdAt,
      }
    }),
  )

  const stories = byId(
    STORIES.map(({ author, scene, roles, plot, ...sketch }, index): Story => {
      const id = String(50_001 + index)
      const chance = chanceOf(sketch.title)
      return {
        ...sketch,
        id,
        authorId: author,
        coverUrl: `/media/covers/${id}-${scene}.jpg`,
        agentIds: roles.map((name) => agentNamed(name).id),
        plot: samplePlot(plot),
        status: 'PUBLISHED',
        plays: Math.round(chance.between(9, 260) ** 2),
        comments: [],
        updatedAt: now - Math.round(chance.between(4, 900)) * HOUR,
      }
    }),
  )

  for (const { status, authorId, createdAt: since, comments, ...agent } of agents.values())
    if (!status) comments.push(...sampleComments({ ...agent, since }, visitorsTo(authorId), now, nextId))
  for (const { id, title: name, authorId, updatedAt, comments } of stories.values()) {
    const since = updatedAt - 30 * DAY
    comments.push(...sampleComments({ id, name, kind: 'STORY', since }, visitorsTo(authorId), now, nextId))
  }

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
  const startChat = (userId: string, agentId: string, at: number): Chat => {
    const text = agents.get(agentId)?.greeting ?? '你好。'
    return { userId, agentId, unread: 0, messages: [{ id: nextId(), from: 'agent', text, createdAt: at }] }
  }
  const chats = CHATS.map(({ agent, metDaysAgo, unread, hoursAgo, lines }): Chat => {
    const end = now - hoursAgo * HOUR
    // an hour earlier in the day, too: a chat tells times without their day
    const chat = startChat('20001', agentNamed(agent).id, end - metDaysAgo * DAY - HOUR)
    for (const [index, text] of lines.entries())
      chat.messages.push({
        id: nextId(),
        from: index % 2 === 0 ? 'user' : 'agent',
        text,
        createdAt: end - (lines.length - index) * 2 * MINUTE,
      })
    return { ...chat, unread }
  })

  const isKnown = (userId: string, agentId: string) =>
    findChat(userId, agentId)?.messages.some(({ from }) => from === 'user') ?? false
  const surroundings = { agents, isKnown, nextId, now: clock }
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
      const chat = startChat(userId, agentFor(userId, agentId).id, clock())
      chats.push(chat)
      return chat
    },
  }
}
