import { readTruthy } from '@/core/fields'
import { type JsonObject, readInt, readObjectList, readOptionalInt, readText } from '@/core/json'

/** A person in a live room, as others see them. */
export interface Viewer {
  /** The service can also send this for anonymous viewers. The app recognizes the user by it. */
  readonly userId: string
  readonly name: string
  readonly avatarUrl: string
  readonly isAnonymous: boolean
}

const ANONYMOUS_NAME = '匿名观众'
export const NAMELESS = '观众'

/** Lists use other field names for a person than the messages that the person sends. */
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

/** The id of the person whose page a tap opens; empty for anonymous viewers. */
export const pageIdOf = ({ userId, isAnonymous }: Viewer): string => (isAnonymous ? '' : userId)

/** An item of a list. Anonymous viewers can only be told apart by their place. */
interface Listed extends Viewer {
  /** Starts at 0. */
  readonly place: number
}

const numbered = <T>(all: readonly T[]) => all.map((one, place) => ({ ...one, place }))

/** A viewer who has given gifts in this broadcast. */
export interface Giver extends Listed {
  /** In copper coins. */
  readonly coins: number
}

export const readGivers = (data: unknown): Giver[] =>
  numbered(readObjectList(data, (item) => ({ ...readViewer(item, 'list'), coins: readInt(item.coins) })))

export interface PresentViewer extends Listed {
  /** The place among the givers, starting at 1. */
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
