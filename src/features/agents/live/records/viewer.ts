import { readTruthy } from '@/core/fields'
import { type JsonObject, readInt, readObjectList, readOptionalInt, readText } from '@/core/json'

/** Somebody in a live room, as the others see them. */
export interface Viewer {
  /** Also there for an anonymous viewer, where the service tells it: that is how users find themselves. */
  readonly userId: string
  readonly name: string
  readonly avatarUrl: string
  readonly isAnonymous: boolean
}

const ANONYMOUS_NAME = '匿名观众'
export const NAMELESS = '观众'

/** Lists name a person by other keys than what the person sends. */
const KEYS = { list: ['name', 'avatar'], sender: ['sender_name', 'sender_avatar'] } as const

export function readViewer(data: JsonObject, kind: keyof typeof KEYS, nameless = NAMELESS): Viewer {
  const [name, avatar] = KEYS[kind]
  const isAnonymous = readTruthy(data.anonymous)
  return {
    userId: readText(data.user_id),
    name: isAnonymous ? ANONYMOUS_NAME : readText(data[name], nameless),
    avatarUrl: isAnonymous ? '' : readText(data[avatar]),
    isAnonymous,
  }
}

/** Whose page a tap leads to; empty for those who don't want to be known. */
export const pageIdOf = ({ userId, isAnonymous }: Viewer): string => (isAnonymous ? '' : userId)

/** In a list: those who are anonymous have nothing else that tells them apart. */
interface Listed extends Viewer {
  /** From 0. */
  readonly place: number
}

const numbered = <T>(all: readonly T[]) => all.map((one, place) => ({ ...one, place }))

/** Somebody who gave gifts in this broadcast. */
export interface Giver extends Listed {
  /** In copper coins. */
  readonly coins: number
}

export const readGivers = (data: unknown): Giver[] =>
  numbered(readObjectList(data, (item) => ({ ...readViewer(item, 'list'), coins: readInt(item.coins) })))

export interface PresentViewer extends Listed {
  /** Among the givers, from 1. */
  readonly rank: number | undefined
  readonly isAuthor: boolean
}

export interface Audience {
  readonly onlineCount: number
  readonly viewers: readonly PresentViewer[]
}

export const readAudience = (data: JsonObject): Audience => ({
  onlineCount: readInt(data.online_count),
  viewers: numbered(
    readObjectList(data.viewers, (item) => ({
      ...readViewer(item, 'list'),
      rank: readOptionalInt(item.rank),
      isAuthor: item.is_author === true,
    })),
  ),
})
