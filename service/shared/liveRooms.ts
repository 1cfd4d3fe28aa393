import type { WebSocket } from 'ws'
import type { JsonObject } from '@/core/json'
import type { World } from '../world/makeWorld'
import type { Agent, Person } from '../world/records'
import { oneFor } from './oneFor'

/** Coins that are raffled among the viewers who join. */
export interface LuckyBag {
  readonly id: string
  readonly coins: number
  readonly places: number
  readonly condition: string
  readonly conditionText: string
  readonly command?: string
  readonly source: 'AI' | 'AUTHOR'
  readonly drawAt: number
  readonly joined: Set<Person>
}

export interface LiveRoom {
  readonly agent: Agent
  /** Copper coins for lucky bags. */
  pool: number
  likes: number
  readonly comments: JsonObject[]
  /** When somebody wrote the last comment. */
  commentedAt: number
  readonly speakers: Set<Person>
  readonly likers: Set<Person>
  /** The viewers in the room. */
  readonly visitors: Set<Person>
  /** Who came anonymously. They stay anonymous after they have left. */
  readonly anonymous: Set<Person>
  /** Copper coins that people gave, separately for what they gave anonymously. */
  readonly givers: { readonly person: Person; readonly isAnonymous: boolean; coins: number }[]
  readonly lines: Map<WebSocket, Person>
  bag?: LuckyBag
  /** How many of the prepared texts the streamer has said. */
  spoken: number
}

const roomsIn = oneFor<World, Map<string, LiveRoom>>(() => new Map())

export function liveRoomOf(world: World, agent: Agent): LiveRoom {
  const rooms = roomsIn(world)
  const known = rooms.get(agent.id)
  if (known) return known
  const room: LiveRoom = {
    agent,
    pool: agent.name === '深夜小馆' ? 2000 : 0,
    likes: agent.likes,
    comments: [],
    commentedAt: 0,
    speakers: new Set(),
    likers: new Set(),
    visitors: new Set(),
    anonymous: new Set(),
    givers: [],
    lines: new Map(),
    spoken: 0,
  }
  rooms.set(agent.id, room)
  return room
}

/**
 * Sends an event to everybody in the room. `eventFor` makes it for each viewer, because anonymous people look different
 * to others than to themselves.
 */
export function tellRoom({ lines }: LiveRoom, eventFor: (viewer: Person) => JsonObject) {
  for (const [socket, viewer] of lines) socket.send(JSON.stringify(eventFor(viewer)))
}

/** A person as `viewer` may see them in the room. */
export function describeViewer(
  room: LiveRoom,
  person: Person,
  viewer: Person,
  anonymous = room.anonymous.has(person),
): JsonObject {
  if (anonymous) return { user_id: person === viewer ? person.id : '', name: '匿名观众', avatar: '', anonymous }
  return { user_id: person.id, name: person.name, avatar: person.avatarUrl, anonymous }
}

/** The same for the sender of a comment or gift, where the fields have other names. */
export function describeSender(room: LiveRoom, person: Person, viewer: Person): JsonObject {
  const { name, avatar, ...rest } = describeViewer(room, person, viewer)
  return { ...rest, sender_name: name, sender_avatar: avatar }
}
