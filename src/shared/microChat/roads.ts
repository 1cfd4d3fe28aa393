import { ApiException } from '@/core/api'
import type { JsonObject } from '@/core/json'
import type { AppTarget } from '@/core/router'
import { watchAllConversationChanges } from '@/shared/conversationChanges'
import { lookupConversation } from '@/shared/delistedChats'
import { type FeatureOutbox, type Finding, isRunning, isUnderWay, type OutboxEntry, outboxFor } from '@/shared/outbox'
import type { ConversationRef } from '@/shared/records/references'
import {
  type Exchange,
  fetchChatMessages,
  fetchChatTurn,
  fetchGroupMessages,
  fetchIsStranger,
  sendChatMessage,
  sendGroupMessage,
} from './api'
import type { MicroChatMessage } from './records/message'
import { readMicroChatMessages } from './records/messageList'
import { forbidRepeats } from './repeats'
import { findUnfinished, followRequest, isOverdue } from './requestProgress'
import { type OpenChat, tellSendFailure } from './sendFailure'
import { findOwnMessage, hasBubble, requestIdOf } from './sentMessages'

/** The differences between chats with an agent and chats with a group. */
export interface Road {
  /** The beginning of the conversation's name at the service. */
  readonly scope: 'sim' | 'sim-group'
  readonly draftType: 'CHAT' | 'GROUP'
  readonly outbox: FeatureOutbox
  /** For actions without text, such as sending coins. */
  readonly deeds?: FeatureOutbox
  /** The page of such a conversation. */
  opens(id: string): AppTarget
  /** The longest pause between two replies. */
  readonly longestPause: number
  /** Loads all messages. If there are very many, `onNewest` gets the newest ones before the others are read. */
  load(id: string, onNewest?: (lines: readonly JsonObject[]) => void): Promise<JsonObject[]>
  send(entry: OutboxEntry, exchange: Exchange, facts?: JsonObject): Promise<MicroChatMessage[]>
  /** Tells the user why something wasn't sent. */
  tellRefusal(error: unknown, chat: OpenChat): void
  /**
   * Why a conversation can't be loaded: what is left of it if the agent was taken down, or that the two aren't friends.
   */
  findReason(id: string, error: unknown): Promise<ConversationRef | 'strangers' | undefined>
}

/** The name of a conversation in the outbox, the archives and the notices. */
export const conversationKeyOf = ({ scope }: Pick<Road, 'scope'>, id: string): string => `${scope}:${id}`
export const idOf = ({ place }: OutboxEntry) => place.slice(place.indexOf(':') + 1)

/** Both outboxes: for texts and for actions. */
export const boxesOf = ({ outbox, deeds }: Pick<Road, 'outbox' | 'deeds'>): readonly FeatureOutbox[] =>
  deeds ? [outbox, deeds] : [outbox]

/** A `lookUp` for conversations whose turns can't be requested: loads all messages, once for several questions. */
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
    const sent = findOwnMessage(messages, entry)
    if (sent < 0) return findUnfinished(entry)
    // a gift needs no reply to count as answered
    const isDone = entry.details.messageType === 'STORE_GIFT' || messages.slice(sent).some(({ isMine }) => !isMine)
    return isDone || isOverdue(entry) ? 'answered' : 'working'
  }
}

export const chatRoad: Road = {
  scope: 'sim',
  draftType: 'CHAT',
  opens: (id) => ['/dezIVChat', id],
  longestPause: Number.POSITIVE_INFINITY,
  outbox: outboxFor('microChat', {
    keepsFailed: hasBubble,
    async lookUp(entry) {
      const turn = await fetchChatTurn(idOf(entry), requestIdOf(entry))
      return turn.length > 0 ? 'answered' : findUnfinished(entry)
    },
  }),
  deeds: outboxFor('microDeed', { keepsFailed: hasBubble, lookUp: lookInMessages(fetchChatMessages) }),
  load: fetchChatMessages,
  tellRefusal: (error, chat) => void tellSendFailure(error, chat),
  async findReason(id, error) {
    const isRefused = error instanceof ApiException && error.code !== undefined && !error.message.includes('拉黑')
    if (!isRefused) return undefined
    const [remains, isStranger] = await Promise.all([
      lookupConversation('DEZIV', id),
      fetchIsStranger(id).catch(() => false),
    ])
    if (typeof remains === 'object') return remains
    return isStranger ? 'strangers' : undefined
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
  opens: (id) => ['/dezIVGroup', { group_id: id }],
  longestPause: 3500,
  outbox: outboxFor('microGroup', { lookUp: lookInMessages(fetchGroupMessages) }),
  load: fetchGroupMessages,
  tellRefusal: (error) => void tellSendFailure(error),
  findReason: async () => undefined,
  send: (entry, exchange) =>
    followRequest(entry.id, exchange, (line) => sendGroupMessage(idOf(entry), entry.id, entry.text, line)),
}

const findSentTo = (conversationKey: string) =>
  [chatRoad, groupRoad]
    .flatMap(boxesOf)
    .flatMap((box) => box.state.get())
    .filter(({ place }) => place === conversationKey)

/** When a conversation is changed, its failed entries are removed. Texts that still have to be given back stay. */
watchAllConversationChanges((conversationKey) => {
  for (const entry of findSentTo(conversationKey)) {
    const hasFailed = entry.state === 'returned' || (!entry.text && !isUnderWay(entry))
    if (hasFailed) void chatRoad.outbox.settle(entry.id)
    else forbidRepeats(entry)
  }
})

/** Call this when a conversation was deleted, because its entries can't be looked up any more. */
export function forgetSent(conversationKey: string) {
  for (const { id } of findSentTo(conversationKey)) void chatRoad.outbox.settle(id)
}
