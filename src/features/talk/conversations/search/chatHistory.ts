/*
 * Gives two kinds of chats one common interface for export, search and context. Each factory binds
 * a reader to the chat's name, fetches raw rows and passes them through that reader. The reader
 * leaves the text as stored, and a second step turns it into plain text and drops entries with
 * none left. Callers therefore never meet an entry without text.
 */
import { pickTime } from '@/core/fields'
import { type JsonObject, textOf } from '@/core/json'
import { exportSpeakerLabel, htmlToExportText, isAiRole, toPlainTexts } from '@/shared/chatRecords'
import { fetchChatMessages } from '@/shared/microChat/api'
import { isOwnMicroChatMessage, readMicroChatMessage } from '@/shared/microChat/records/message'
import { isSpokenMessage } from '@/shared/microChat/records/messageKinds'
import { microChatMessageText } from '@/shared/microChat/records/messageWords'
import {
  fetchAgentChatContext,
  fetchAgentChatExport,
  fetchMicroChatContext,
  searchAgentChat,
  searchMicroChat,
} from '../api'

/** A message as plain text, from any kind of chat. */
export interface ChatHistoryEntry {
  readonly id: string
  readonly speaker: string
  readonly text: string
  readonly time: Date | undefined
  /** A note about something that has happened, not a message. */
  readonly special: boolean
  /** If this and `special` are false, the message is the user's own. This includes gifts. */
  readonly aiGenerated: boolean
}

/** A chat that can be searched and exported. The lists have the service's order, oldest first. */
export interface ChatHistorySource {
  readonly id: string
  /** The name of the agent or friend. */
  readonly name: string
  readonly isMicroChat: boolean
  loadAllEntries(): Promise<ChatHistoryEntry[]>
  searchEntries(keyword: string): Promise<ChatHistoryEntry[]>
  loadEntryContext(messageId: string): Promise<ChatHistoryEntry[]>
}

/** The entry's text is still as it was stored, and may be HTML. */
type ReadEntry = (message: JsonObject) => ChatHistoryEntry

const readAgentEntry =
  (name: string): ReadEntry =>
  (message) => {
    // The role settles both the speaker's label and the AI flag, so a gift can carry a label of
    // its own and still count as the user's.
    const role = textOf(message.role)
    return {
      id: textOf(message.id),
      text: textOf(message.content),
      speaker: exportSpeakerLabel(role, name),
      time: pickTime(message, ['created_at', 'createdAt']),
      special: false,
      aiGenerated: isAiRole(role),
    }
  }

const readMicroChatEntry =
  (name: string): ReadEntry =>
  (fields) => {
    // The parsed message serves for the text and the kind, while id, owner and time are read from
    // the raw fields.
    const message = readMicroChatMessage(fields)
    const isUser = isOwnMicroChatMessage(fields)
    // Notes get `special` and never `aiGenerated`, even if they came from the friend's side.
    const special = !isSpokenMessage(message)
    return {
      id: textOf(fields.id),
      text: microChatMessageText(message),
      speaker: isUser ? '我' : name,
      time: pickTime(fields, ['createTime', 'create_time']),
      special,
      aiGenerated: !isUser && !special,
    }
  }

/**
 * Texts are matched to entries by position, so `texts` must have the order of `entries`, and
 * filtering may only happen after the pairing. Filtering first would give messages the words of
 * others.
 */
const withTexts = (entries: readonly ChatHistoryEntry[], texts: readonly string[]) =>
  entries.map((entry, place) => ({ ...entry, text: texts[place] ?? '' })).filter(({ text }) => text)

/**
 * For whole chats: all texts are converted in one awaited call.
 */
async function readAll(rows: readonly JsonObject[], read: ReadEntry): Promise<ChatHistoryEntry[]> {
  const entries = rows.map(read)
  return withTexts(entries, await toPlainTexts(entries.map(({ text }) => text)))
}

/**
 * For search results and context: converts each text directly, without another wait after the
 * request.
 */
function readFew(rows: readonly JsonObject[], read: ReadEntry): ChatHistoryEntry[] {
  const entries = rows.map(read)
  return withTexts(
    entries,
    entries.map(({ text }) => htmlToExportText(text)),
  )
}

export function agentChatHistory(id: string, agentName: string): ChatHistorySource {
  // A blank name becomes `ta`. The readers get this cleaned name too, so the title and the speaker
  // labels agree.
  const name = agentName.trim() || 'ta'
  const read = readAgentEntry(name)
  return {
    id,
    name,
    isMicroChat: false,
    loadAllEntries: async () => readAll(await fetchAgentChatExport(id), read),
    searchEntries: async (keyword) => readFew(await searchAgentChat(id, keyword), read),
    loadEntryContext: async (messageId) => readFew(await fetchAgentChatContext(id, messageId), read),
  }
}

export function microChatHistory(id: string, friendName: string): ChatHistorySource {
  const name = friendName.trim() || 'ta'
  const read = readMicroChatEntry(name)
  return {
    id,
    name,
    isMicroChat: true,
    loadAllEntries: async () => readAll(await fetchChatMessages(id), read),
    searchEntries: async (keyword) => readFew(await searchMicroChat(id, keyword), read),
    loadEntryContext: async (messageId) => readFew(await fetchMicroChatContext(id, messageId), read),
  }
}
