/*
 * Turns the stored rows of two kinds of chat into one plain-text entry shape, so that code which
 * searches or exports need not know which kind it holds. A factory per kind binds the chat's id to
 * its fetch functions and to a `HistoryKind`, which knows where a row keeps its text and how to
 * read the rest. Each load goes the same way: fetch the rows, convert their texts, then pair each
 * text with its row by position.
 */
import { pickTime } from '@/core/fields'
import { type JsonObject, textOf } from '@/core/json'
import { exportSpeakerLabel, htmlToExportText, isAiRole, toPlainTexts } from '@/shared/chatRecords'
import { fetchChatMessages } from '@/shared/microChat/api'
import {
  isOwnMicroChatMessage,
  isSpokenMessage,
  microChatMessageText,
  microChatMessageType,
} from '@/shared/records/microChatMessages'
import {
  fetchAgentChatContext,
  fetchAgentChatExport,
  fetchMicroChatContext,
  searchAgentChat,
  searchMicroChat,
} from './api'

/** One message as words alone, whichever kind of chat it comes from. */
export interface ChatHistoryEntry {
  readonly id: string
  readonly isUser: boolean
  readonly speaker: string
  readonly text: string
  readonly time: Date | undefined
  /** Nobody said it: a note on what happened. */
  readonly special: boolean
  readonly aiGenerated: boolean
}

/** A chat that can be searched and exported. The lists keep the service's order, oldest first. */
export interface ChatHistorySource {
  readonly id: string
  /** Of the agent or friend. */
  readonly name: string
  readonly isMicroChat: boolean
  loadAllEntries(): Promise<ChatHistoryEntry[]>
  searchEntries(keyword: string): Promise<ChatHistoryEntry[]>
  loadEntryContext(messageId: string): Promise<ChatHistoryEntry[]>
}

/**
 * What differs between the two kinds of chat. The text is read apart from the other fields because
 * it is converted first and joined to them afterwards.
 */
interface HistoryKind {
  /** As it was stored: it may be HTML. */
  readonly textOf: (message: JsonObject) => string
  readonly read: (message: JsonObject) => Omit<ChatHistoryEntry, 'id' | 'text'>
}

const agentKind = (name: string): HistoryKind => ({
  textOf: ({ content }) => textOf(content),
  read(message) {
    const role = textOf(message.role)
    return {
      isUser: role === 'user',
      speaker: exportSpeakerLabel(role, name),
      time: pickTime(message, ['created_at', 'createdAt']),
      special: false,
      aiGenerated: isAiRole(role),
    }
  },
})

const microChatKind = (name: string): HistoryKind => ({
  textOf: microChatMessageText,
  read(message) {
    const isUser = isOwnMicroChatMessage(message)
    // A special message doesn't count as AI generated either: one that is neither the user's own
    // nor spoken gives `special` true and `aiGenerated` false.
    const special = !isSpokenMessage(microChatMessageType(message))
    return {
      isUser,
      speaker: isUser ? '我' : name,
      time: pickTime(message, ['createTime', 'create_time']),
      special,
      aiGenerated: !isUser && !special,
    }
  },
})

/**
 * `texts` must have one item per row, in the same order, because they are matched by index. A row
 * with an empty text is dropped: the texts 'hi' and '' for two rows give one entry.
 */
const readEntries = (rows: readonly JsonObject[], texts: readonly string[], { read }: HistoryKind) =>
  rows.flatMap((row, place): ChatHistoryEntry[] => {
    const text = texts[place]
    return text ? [{ id: textOf(row.id), text, ...read(row) }] : []
  })

/**
 * For a whole chat: all texts go to the converter as one batch, and the rows wait for it.
 */
const readAll = async (rows: readonly JsonObject[], kind: HistoryKind) =>
  readEntries(rows, await toPlainTexts(rows.map(kind.textOf)), kind)

/**
 * For search hits and context: converts row by row without waiting.
 */
const readFew = (rows: readonly JsonObject[], kind: HistoryKind) =>
  readEntries(
    rows,
    rows.map((row) => htmlToExportText(kind.textOf(row))),
    kind,
  )

export function agentChatHistory(id: string, agentName: string): ChatHistorySource {
  // A name of spaces counts as missing. The same trimmed name goes into the source and into the
  // speaker labels, so both agree.
  const name = agentName.trim() || 'ta'
  const kind = agentKind(name)
  return {
    id,
    name,
    isMicroChat: false,
    loadAllEntries: async () => readAll(await fetchAgentChatExport(id), kind),
    searchEntries: async (keyword) => readFew(await searchAgentChat(id, keyword), kind),
    loadEntryContext: async (messageId) => readFew(await fetchAgentChatContext(id, messageId), kind),
  }
}

export function microChatHistory(id: string, friendName: string): ChatHistorySource {
  const name = friendName.trim() || 'ta'
  const kind = microChatKind(name)
  return {
    id,
    name,
    isMicroChat: true,
    loadAllEntries: async () => readAll(await fetchChatMessages(id), kind),
    searchEntries: async (keyword) => readFew(await searchMicroChat(id, keyword), kind),
    loadEntryContext: async (messageId) => readFew(await fetchMicroChatContext(id, messageId), kind),
  }
}
