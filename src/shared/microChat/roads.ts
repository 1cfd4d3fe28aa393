import { ApiException } from '@/core/api'
import { type JsonObject, textOf } from '@/core/json'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { watchAllConversationChanges } from '@/shared/conversationChanges'
import { lookupConversation } from '@/shared/delistedChats'
import { type FeatureOutbox, type Finding, isRunning, type OutboxEntry, outboxFor } from '@/shared/outbox'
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
import { findUnfinished, followRequest, forbidRepeats, isOver } from './requestProgress'
import { tellSendFailure } from './sendFailure'

/** What a chat with one agent and one with a group do in different ways. */
export interface Road {
  /** How the service begins the names of such conversations. */
  readonly scope: 'sim' | 'sim-group'
  readonly draftType: 'CHAT' | 'GROUP'
  readonly outbox: FeatureOutbox
  /** What isn't said in words, such as coins. */
  readonly deeds?: FeatureOutbox
  /** No pause between two replies is longer. */
  readonly longestPause: number
  /** All messages. Of very many `onNewest` is told the newest before the others are read. */
  load(id: string, onNewest?: (lines: readonly JsonObject[]) => void): Promise<JsonObject[]>
  send(entry: OutboxEntry, exchange: Exchange, facts?: JsonObject): Promise<MicroChatMessage[]>
  /** The service has said no while the page is open. */
  tellRefusal(error: unknown, id: string, isInFront: () => boolean): void
  /** What can still be read of a conversation that doesn't open. */
  findRemains(id: string, error: unknown): Promise<ConversationRef | undefined>
}

export const placeOf = ({ scope }: Pick<Road, 'scope'>, id: string): string => `${scope}:${id}`
const idOf = ({ place }: OutboxEntry) => place.slice(place.indexOf(':') + 1)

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

export const giftKey = (productId: string, note: string) => `gift ${productId} ${note}`

function isSame({ text, key }: OutboxEntry, { content, messageType, storeCard }: MicroChatMessage): boolean {
  if (text) return content.trim() === text
  return messageType === 'STORE_GIFT' && !!storeCard && key === giftKey(storeCard.productId, storeCard.buyerNote.trim())
}

/**
 * The user's own message in a list of the service. Groups and gifts don't tell request ids: there it is one that says
 * the same behind the newest message that was known when it was sent.
 */
export function findSent(messages: readonly MicroChatMessage[], entry: OutboxEntry): number {
  const id = requestIdOf(entry)
  const known = messages.findIndex(({ requestId }) => requestId === id)
  if (known >= 0) return known
  const after = messages.findIndex((message) => message.id === textOf(entry.details.after))
  return messages.findIndex(
    (message, index) =>
      message.isMine &&
      !message.requestId &&
      isSame(entry, message) &&
      (after >= 0 ? index > after : (message.createTime ?? 0) > Number(entry.details.sentAt) - CLOCK_ERROR_MS),
  )
}

/** Where nobody can be asked about one turn, the list of messages has to tell: once for all that ask at the same time. */
function lookInMessages(load: Road['load']) {
  const loads = new Map<string, Promise<MicroChatMessage[]>>()
  const read = (id: string) => {
    const messages =
      loads.get(id) ??
      load(id)
        .then(readMicroChatMessages)
        .finally(() => loads.delete(id))
    loads.set(id, messages)
    return messages
  }
  return async (entry: OutboxEntry): Promise<Finding> => {
    if (isRunning(entry)) return 'working'
    const messages = await read(idOf(entry))
    const sent = findSent(messages, entry)
    if (sent < 0) return findUnfinished(entry)
    // a gift has arrived when it is there: what the agent says to it has its time
    const isDone = entry.details.messageType === 'STORE_GIFT' || messages.slice(sent).some(({ isMine }) => !isMine)
    return isDone || isOver(entry) ? 'answered' : 'working'
  }
}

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
  deeds: outboxFor('microDeed', { lookUp: lookInMessages(fetchChatMessages) }),
  load: fetchChatMessages,
  tellRefusal: (error, id, isInFront) => void tellSendFailure(error, { agentId: id, isInFront }),
  async findRemains(id, error) {
    const isGone = error instanceof ApiException && error.code !== undefined && !error.message.includes('拉黑')
    const found = isGone && (await lookupConversation('DEZIV', id))
    return typeof found === 'object' ? found : undefined
  },
  send: (entry, exchange, facts) => {
    const { sentAt: _sentAt, after: _after, shown: _shown, ...message } = entry.details
    return followRequest(entry.id, exchange, (line) =>
      sendChatMessage(idOf(entry), requestIdOf(entry), { ...message, ...facts }, line),
    )
  },
}

export const groupRoad: Road = {
  scope: 'sim-group',
  draftType: 'GROUP',
  longestPause: 3500,
  outbox: outboxFor('microGroup', { lookUp: lookInMessages(fetchGroupMessages) }),
  load: fetchGroupMessages,
  tellRefusal: (error) => void tellSendFailure(error),
  findRemains: async () => undefined,
  send: (entry, exchange) =>
    followRequest(entry.id, exchange, (line) => sendGroupMessage(idOf(entry), entry.id, entry.text, line)),
}

/** What has failed in a conversation goes with it, also while no chat shows it. Words that wait for the user stay. */
watchAllConversationChanges((place) => {
  for (const box of [chatRoad.outbox, chatRoad.deeds, groupRoad.outbox])
    for (const entry of box?.state.get() ?? []) {
      const hasFailed = entry.state === 'returned' || (!entry.text && !isUnderWay(entry))
      if (entry.place === place && hasFailed) void box?.settle(entry.id)
      else if (entry.place === place) forbidRepeats(entry)
    }
})

/** The conversation is no more, and nobody can tell what became of what was on its way there. */
export function forgetSent(place: string) {
  for (const box of [chatRoad.outbox, chatRoad.deeds, groupRoad.outbox])
    for (const entry of box?.state.get() ?? []) if (entry.place === place) void box?.settle(entry.id)
}

/** When and behind what something is sent. */
export const placeNow = (messages: readonly MicroChatMessage[]) => ({
  after: messages.at(-1)?.id ?? '',
  sentAt: serviceTime(),
})
