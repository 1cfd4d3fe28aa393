import { ApiException } from '@/core/api'
import { type JsonObject, textOf } from '@/core/json'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { lookupConversation } from '@/shared/delistedChats'
import { type FeatureOutbox, type Finding, type OutboxEntry, outboxFor } from '@/shared/outbox'
import type { ConversationRef } from '@/shared/records/references'
import {
  type Exchange,
  fetchChatMessages,
  fetchChatTurn,
  fetchGroupMessages,
  sendChatMessage,
  sendGroupMessage,
} from './api'
import type { MicroChatMessage } from './records/message'
import { readMicroChatMessages } from './records/messageList'
import { tellSendFailure } from './sendFailure'

/** What a chat with one agent and one with a group do in different ways. */
export interface Road {
  /** How the service begins the names of such conversations. */
  readonly scope: 'sim' | 'sim-group'
  readonly draftType: 'CHAT' | 'GROUP'
  readonly outbox: FeatureOutbox
  /** What isn't said in words: nobody can be asked about it, so the repeat under the same id finds out. */
  readonly deeds?: FeatureOutbox
  /** No pause between two replies is longer. */
  readonly longestPause: number
  load(id: string): Promise<JsonObject[]>
  send(entry: OutboxEntry, exchange: Exchange, facts?: JsonObject): Promise<MicroChatMessage[]>
  /** The service has said no while the page is open. */
  tellRefusal(error: unknown, id: string, isInFront: () => boolean): void
  /** What can still be read of a conversation that doesn't open. */
  findRemains(id: string, error: unknown): Promise<ConversationRef | undefined>
}

export const placeOf = ({ scope }: Pick<Road, 'scope'>, id: string): string => `${scope}:${id}`
const idOf = ({ place }: OutboxEntry) => place.slice(place.indexOf(':') + 1)

/** So long the service may write replies. */
const LONGEST_WORK_MS = 240_000

const isOver = ({ details }: OutboxEntry) => serviceTime() - Number(details.sentAt) > LONGEST_WORK_MS

const running = new Set<string>()
/** Requests that broke before the service had them whole. */
const undelivered = new Set<string>()

/** It speaks of a turn only when that is complete: until then nobody but the clock can tell that it is at work. */
const findUnfinished = (entry: OutboxEntry): Finding =>
  undelivered.has(entry.id) || isOver(entry) ? 'absent' : 'working'

async function follow<T>(id: string, exchange: Exchange, request: (exchange: Exchange) => Promise<T>): Promise<T> {
  let isDelivered = false
  undelivered.delete(id)
  running.add(id)
  const onDelivered = () => {
    isDelivered = true
    exchange.onDelivered()
  }
  try {
    return await request({ ...exchange, onDelivered })
  } catch (error) {
    if (!isDelivered) undelivered.add(id)
    throw error
  } finally {
    running.delete(id)
  }
}

/** What is on its way is shown by its entry. */
export const isUnderWay = ({ state }: OutboxEntry): boolean => state === 'sending' || state === 'doubtful'

/** What the bubble has besides its words while it is on its way, such as a sticker: in `details.shown`. */
export const bubbleOf = (entry: OutboxEntry, isDelivered: boolean): MicroChatMessage => ({
  isSystemLike: false,
  content: entry.text,
  ...(entry.details.shown as Partial<MicroChatMessage> | undefined),
  id: entry.id,
  requestId: requestIdOf(entry),
  isMine: true,
  messageType: textOf(entry.details.messageType),
  sendStatus: !isUnderWay(entry) ? 'FAILED' : isDelivered ? 'DELIVERED' : 'SENDING',
  createTime: entry.at,
  hesitant: false,
})

/** A gift shows once it has arrived, and a poke that went wrong was none. */
export const hasBubble = (entry: OutboxEntry): boolean =>
  entry.details.messageType !== 'STORE_GIFT' && (entry.details.messageType !== 'POKE' || isUnderWay(entry))

const ID_BEGINNINGS: Readonly<Record<string, string>> = {
  STICKER: 'sticker_',
  ROMANCE_REQUEST: 'rom_',
  STORE_GIFT: 'gift_',
}

export const requestIdOf = ({ id, details }: OutboxEntry): string =>
  (ID_BEGINNINGS[textOf(details.messageType)] ?? '') + id

export const chatRoad: Road = {
  scope: 'sim',
  draftType: 'CHAT',
  longestPause: Number.POSITIVE_INFINITY,
  outbox: outboxFor('microChat', {
    async lookUp(entry) {
      const turn = await fetchChatTurn(idOf(entry), requestIdOf(entry))
      return turn.length > 0 ? 'answered' : findUnfinished(entry)
    },
  }),
  deeds: outboxFor('microDeed'),
  load: fetchChatMessages,
  tellRefusal: (error, id, isInFront) => void tellSendFailure(error, { agentId: id, isInFront }),
  async findRemains(id, error) {
    const isGone = error instanceof ApiException && error.code !== undefined && !error.message.includes('拉黑')
    const found = isGone && (await lookupConversation('DEZIV', id))
    return typeof found === 'object' ? found : undefined
  },
  send: (entry, exchange, facts) => {
    const { sentAt: _sentAt, after: _after, shown: _shown, ...message } = entry.details
    return follow(entry.id, exchange, (line) =>
      sendChatMessage(idOf(entry), requestIdOf(entry), { ...message, ...facts }, line),
    )
  },
}

/**
 * The user's own message in a list of the service. Groups don't tell request ids: there it is one with the same words
 * behind the newest message that was known when it was sent.
 */
export function findSent(messages: readonly MicroChatMessage[], entry: OutboxEntry): number {
  const id = requestIdOf(entry)
  const known = messages.findIndex(({ requestId }) => requestId === id)
  if (known >= 0 || !entry.text) return known
  const after = messages.findIndex((message) => message.id === textOf(entry.details.after))
  return messages.findIndex(
    ({ isMine, requestId, content, createTime = 0 }, index) =>
      isMine &&
      !requestId &&
      content.trim() === entry.text &&
      (after >= 0 ? index > after : createTime > Number(entry.details.sentAt) - CLOCK_ERROR_MS),
  )
}

export const groupRoad: Road = {
  scope: 'sim-group',
  draftType: 'GROUP',
  longestPause: 3500,
  // Nobody can be asked about one turn: the list of messages has to tell.
  outbox: outboxFor('microGroup', {
    async lookUp(entry) {
      if (running.has(entry.id)) return 'working'
      const messages = readMicroChatMessages(await fetchGroupMessages(idOf(entry)))
      const sent = findSent(messages, entry)
      if (sent < 0) return findUnfinished(entry)
      const hasReply = messages.slice(sent).some(({ isMine }) => !isMine)
      return hasReply || isOver(entry) ? 'answered' : 'working'
    },
  }),
  load: fetchGroupMessages,
  tellRefusal: (error) => void tellSendFailure(error),
  findRemains: async () => undefined,
  send: (entry, exchange) =>
    follow(entry.id, exchange, (line) => sendGroupMessage(idOf(entry), entry.id, entry.text, line)),
}

/** When and behind what something is sent. */
export const placeNow = (messages: readonly MicroChatMessage[]) => ({
  after: messages.at(-1)?.id ?? '',
  sentAt: serviceTime(),
})
