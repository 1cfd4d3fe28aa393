/*
 * Pages backwards through a chat and completes what is known about its agent. There are two
 * holders, one for the messages and one for the chat, and `open` starts filling both. A message
 * doesn't store its speaker's name: `speakerOf` reads it from the chat holder when asked, so a
 * name that arrives late also applies to messages already loaded.
 */
import { ApiException, apiErrorTextOr, hasCode } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { exportSpeakerLabel, isAiRole, toPlainTexts } from '@/shared/chatRecords'
import {
  type DelistedMessage,
  delistedAgentName,
  fetchMessagesBefore,
  lookupConversation,
  type MessageCursor,
} from '@/shared/delistedChats'
import type { ConversationRef } from '@/shared/records/references'

const PAGE_SIZE = 40

const NOT_VIEWABLE = '暂时无法查看这段聊天记录，可以先点右上角导出备份'

/** A message as plain text. */
export interface ReaderMessage {
  readonly id: string
  readonly from: 'user' | 'agent' | 'system'
  /**
   * Kept beside `from`, which has merged the roles into three groups, because the label in
   * ordinary chats is made from the role itself.
   */
  readonly role: string
  readonly text: string
  readonly createdAt: Date | undefined
  readonly hasReset: boolean
}

const SENDERS: Readonly<Record<string, ReaderMessage['from']>> = { USER: 'user', SYSTEM: 'system' }

/**
 * The fallback depends on the kind: an unlisted role is the agent in a 'DEZIV' chat, but the user
 * in any other.
 */
const senderOf = (kind: ConversationRef['kind'], role: string): ReaderMessage['from'] =>
  kind === 'DEZIV' ? (SENDERS[role] ?? 'agent') : isAiRole(role) ? 'agent' : 'user'

async function readMessages(
  kind: ConversationRef['kind'],
  messages: readonly DelistedMessage[],
): Promise<ReaderMessage[]> {
  // Contents and quotes are converted in one batch, the quotes behind the contents. With 3
  // messages, the quote of the one at place 1 is at index 4.
  const plain = await toPlainTexts([...messages.map(({ content }) => content), ...messages.map(({ quote }) => quote)])
  return messages.flatMap(({ id, role, createdAt, hasReset }, place) => {
    const [text, quote] = [plain[place], plain[place + messages.length]]
    // A message without text is left out even if it quotes another.
    if (!text) return []
    const from = senderOf(kind, role)
    return { id, from, role, createdAt, hasReset, text: quote ? `「${quote}」\n${text}` : text }
  })
}

export function delistedErrorText(error: unknown): string {
  if (hasCode(error, 404, 405)) return '暂时无法查看这段聊天记录，请稍后再试'
  if (hasCode(error, 42900)) return '查看太频繁，请稍后再试'
  return apiErrorTextOr(error, '聊天记录加载失败，请检查网络后重试')
}

/** Tells the user why the chat is read-only. */
export function readOnlyReasonText(reason: string): string {
  // The code is compared trimmed and in upper case, so ' removed ' finds REMOVED. An empty or
  // unlisted reason gets the general text.
  const text = REASONS[reason.trim().toUpperCase()] ?? '该智能体已下架，仅可查看聊天记录'
  return text
}

const REASONS: Readonly<Record<string, string>> = {
  REVIEWING: '该智能体正在审核中，暂时只能查看聊天记录',
  REMOVED: '该智能体已被作者下架，仅可查看聊天记录',
  RELEASED: '该智能体已被删除，仅可查看聊天记录',
  DELETED: '该智能体已被删除，仅可查看聊天记录',
}

/** The messages with an agent that was taken down, newest first. */
export function createDelistedReader(given: ConversationRef) {
  const { kind, agentId } = given
  // An empty reason marks a reference that still has to be looked up.
  const chat = stateHolder({ ...given, isUnknown: given.reason === '' })

  const messages = pagedHolder<ReaderMessage>({
    async load(_page, _query, cursor) {
      const from: MessageCursor = cursor ? JSON.parse(cursor) : {}
      const page = await fetchMessagesBefore(kind, agentId, PAGE_SIZE, from)
      // Only the first page can fail this way. Later on, the messages already loaded stay
      // readable.
      if (!page.isViewable && !cursor) throw new ApiException(NOT_VIEWABLE)
      const [oldest] = page.messages
      // The service's own position comes first, then that of the oldest message. That one is taken
      // before messages without text are dropped, so a page of pictures still moves on. If there
      // is neither, `JSON.stringify` leaves out the undefined fields and gives '{}', which ends
      // the paging.
      const next = JSON.stringify({ place: page.before.place ?? oldest?.place, id: page.before.id ?? oldest?.id })
      const readable = await readMessages(kind, page.messages)
      return {
        items: readable.toReversed(),
        // pictures have no text
        leftOut: readable.length > 0 ? [] : page.messages.map(({ id }) => id),
        // if the cursor doesn't move, the same page would come again, forever
        hasMore: page.hasMore && next !== '{}' && next !== cursor,
        cursor: next,
      }
    },
    keyOf: ({ id }) => id,
  })

  /** Loads the agent's name and picture, which are missing if the page was opened by its URL or from a chat. */
  async function completeChat() {
    if (!chat.get().isUnknown) return
    const found = await lookupConversation(kind, agentId)
    // Filled fields win over the looked-up ones, empty ones don't: a name 'A' with an empty
    // reason, and a found 'B' with REMOVED, give 'A' with REMOVED. `isUnknown` is among the filled
    // fields and still true, so it has to be set last.
    const known = Object.fromEntries(
      Object.entries(chat.get()).filter(([, value]) => value !== undefined && value !== ''),
    )
    chat.set((now) => ({ ...now, ...(typeof found === 'object' && { ...found, ...known }), isUnknown: false }))
  }

  return {
    messages,
    chat: chat as Watchable<ConversationRef & { isUnknown: boolean }>,
    open() {
      void messages.refresh()
      void completeChat()
    },
    speakerOf: ({ role, from }: ReaderMessage): string => {
      const name = delistedAgentName(chat.get())
      if (kind === 'DEZIV') return from === 'user' ? '我' : name
      return exportSpeakerLabel(role, name)
    },
  }
}
