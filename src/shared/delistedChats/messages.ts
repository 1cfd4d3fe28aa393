import { pickInt, pickText, pickTextOr, pickTime } from '@/core/fields'
import { asJsonObject, type JsonObject, readBool, readObjectList, textOf } from '@/core/json'
import type { ConversationKind } from '../records/kinds'

/**
 * Where a page of messages begins or ends. `place` is the order or the time of a message, depending on the kind of
 * chat.
 */
export interface MessageCursor {
  readonly place?: string
  readonly id?: string
}

export interface DelistedMessage {
  readonly id: string
  /** "user", "giftsay", "realSay" and others. In the phone's messenger "USER", "AGENT" or "SYSTEM". */
  readonly role: string
  /** May contain HTML. */
  readonly content: string
  readonly quote: string
  readonly createdAt: Date | undefined
  /** The order or time of the message, for a `MessageCursor`. */
  readonly place: string | undefined
  readonly hasReset: boolean
}

export interface DelistedMessagePage {
  readonly messages: readonly DelistedMessage[]
  readonly before: MessageCursor
  readonly after: MessageCursor
  readonly hasMore: boolean
  /** False if the answer has no cursor for older messages. The service can't show this conversation then. */
  readonly isViewable: boolean
}

const PLACES: Readonly<Record<ConversationKind, string>> = { ORDINARY: 'order', DEZIV: 'time' }

const camelCase = (key: string) => key.replace(/_(.)/g, (_, letter: string) => letter.toUpperCase())

const bothCases = (key: string) => [key, camelCase(key)]

const parseMessage =
  (kind: ConversationKind) =>
  (object: JsonObject): DelistedMessage => {
    const isOrdinary = kind === 'ORDINARY'
    const timeKeys = bothCases(isOrdinary ? 'created_at' : 'create_time')
    return {
      id: pickTextOr(object, ['id']),
      role: isOrdinary ? pickTextOr(object, ['role']) : pickTextOr(object, ['sender'], 'AGENT').toUpperCase(),
      content: textOf(isOrdinary ? object.content : object.text),
      quote: isOrdinary ? '' : pickTextOr(object, bothCases('quote_text')),
      createdAt: pickTime(object, timeKeys),
      place: isOrdinary ? String(pickInt(object, ['order']) ?? 0) : pickText(object, timeKeys),
      hasReset: isOrdinary && readBool(object.has_reset ?? object.hasReset, 'trimmed'),
    }
  }

export function parseMessagePage(data: unknown, kind: ConversationKind): DelistedMessagePage {
  const object = asJsonObject(data) ?? {}
  const cursorKeys = (side: 'before' | 'after') => ({
    place: bothCases(`next_${side}_${PLACES[kind]}`),
    id: bothCases(`next_${side}_id`),
  })
  const readCursor = (side: 'before' | 'after') => {
    const keys = cursorKeys(side)
    return { place: pickText(object, keys.place), id: pickText(object, keys.id) }
  }
  const before = cursorKeys('before')
  return {
    messages: readObjectList(object.items, parseMessage(kind)),
    before: readCursor('before'),
    after: readCursor('after'),
    hasMore: readBool(object.has_more ?? object.hasMore, 'trimmed'),
    isViewable: [...before.place, ...before.id].some((key) => key in object),
  }
}

export const placeName = (kind: ConversationKind): string => PLACES[kind]
