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

/** What a chat with one agent and one with a group do in different ways. */
export interface Road {
  /** How the service begins the names of such conversations. */
  readonly scope: 'sim' | 'sim-group'
  readonly draftType: 'CHAT' | 'GROUP'
  readonly outbox: FeatureOutbox
  /** What isn't said in words, such as coins. */
  readonly deeds?: FeatureOutbox
  /** Where such a conversation is read. */
  opens(id: string): AppTarget
  /** No pause between two replies is longer. */
  readonly longestPause: number
  /** All messages. Of very many `onNewest` is told the newest before the others are read. */
  load(id: string, onNewest?: (lines: readonly JsonObject[]) => void): Promise<JsonObject[]>
  send(entry: OutboxEntry, exchange: Exchange, facts?: JsonObject): Promise<MicroChatMessage[]>
  /** Something wasn't sent, mostly as the service has said no, and the page is still open. */
  tellRefusal(error: unknown, chat: OpenChat): void
  /** Why a conversation doesn't open: the agent was taken down, and this can still be read; or the two are no friends. */
  findReason(id: string, error: unknown): Promise<ConversationRef | 'strangers' | undefined>
}

/** What the outbox, the service's archives and its notices call a conversation. */
export const conversationKeyOf = ({ scope }: Pick<Road, 'scope'>, id: string): string => `${scope}:${id}`
export const idOf = ({ place }: OutboxEntry) => place.slice(place.indexOf(':') + 1)

/** All that was sent on it: words and deeds. */
export const boxesOf = ({ outbox, deeds }: Pick<Road, 'outbox' | 'deeds'>): readonly FeatureOutbox[] =>
  deeds ? [outbox, deeds] : [outbox]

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
    const sent = findOwnMessage(messages, entry)
    if (sent < 0) return findUnfinished(entry)
    // a gift has arrived when it is there: what the agent says to it has its time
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

/** What has failed in a conversation goes with it, also while no chat shows it. Words that wait for the user stay. */
watchAllConversationChanges((conversationKey) => {
  for (const entry of findSentTo(conversationKey)) {
    const hasFailed = entry.state === 'returned' || (!entry.text && !isUnderWay(entry))
    if (hasFailed) void chatRoad.outbox.settle(entry.id)
    else forbidRepeats(entry)
  }
})

/** The conversation is no more, and nobody can tell what became of what was on its way there. */
export function forgetSent(conversationKey: string) {
  for (const { id } of findSentTo(conversationKey)) void chatRoad.outbox.settle(id)
}
