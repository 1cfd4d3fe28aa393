import type { ChatMessage } from '../records/message'
import { isInHistory } from '../timeline'

type Messages = readonly ChatMessage[]

export interface ShownTimeline {
  /** Newest first. */
  readonly messages: Messages
  /** Ids of messages that have arrived since the list was opened. Each row removes its own when it slides in. */
  readonly arrivals: Set<string>
  /** Ids of messages that were once the oldest. They keep the line with their time, or the text would jump up. */
  readonly timeLines: Set<string>
}

export const openTimeline = (messages: Messages): ShownTimeline => ({
  messages,
  arrivals: new Set(),
  timeLines: new Set(),
})

/** If more messages arrive at once, the chat was reloaded. */
const MOST_ARRIVALS = 3

export function followTimeline(shown: ShownTimeline, messages: Messages): ShownTimeline {
  const { arrivals, timeLines } = shown
  const [newest, oldest] = [shown.messages[0], shown.messages.at(-1)]
  const grown = messages.length - shown.messages.length
  // A reply that replaces its placeholder isn't new, or it would slide in a second time.
  if (newest && grown > 0) {
    const arrived = messages.slice(0, MOST_ARRIVALS + 1).findIndex((message) => message.id === newest.id)
    for (const message of messages.slice(0, Math.max(arrived, 0))) arrivals.add(message.id)
  }
  if (oldest && messages.at(-1)?.id !== oldest.id) timeLines.add(oldest.id)
  return { messages, arrivals, timeLines }
}

/**
 * Gifts and results of commands are loaded in separate pages, which may reach further back than the messages. They are
 * hidden until the messages have come that far. Otherwise the next messages would appear in the middle of what the user
 * is reading.
 */
export function holdBackGifts(messages: Messages, hasMoreHistory: boolean): Messages {
  const last = messages.at(-1)
  if (!hasMoreHistory || !last || isInHistory(last)) return messages
  const oldest = messages.findLastIndex(isInHistory)
  return oldest < 0 ? messages : messages.slice(0, oldest + 1)
}

const LONG_PAUSE = 5

/** Whether a line with the time separates a message from the one before it. */
export function needsTimeLine(message: ChatMessage, before: ChatMessage | undefined): boolean {
  if (!before) return true
  const pause = Math.abs(message.createdAt.getTime() - before.createdAt.getTime())
  return Math.trunc(pause / 60_000) >= LONG_PAUSE
}

/** The index of the reply that can be reworded or continued, or -1 if there is none. */
export function findLatestReply(messages: Messages): number {
  const latest = messages.findIndex(({ role, typing, hasReset }) => role === 'ai' && !typing && !hasReset)
  if (latest < 0 || messages[latest]?.incomplete) return -1
  // the greeting doesn't count, because the user hasn't written anything before it
  for (let place = latest + 1; place < messages.length; place++) if (messages[place]?.role === 'user') return latest
  return -1
}

/** The number of characters in a line of a bubble, and the height of the line. */
const [LINE_SIGNS, LINE_HEIGHT] = [18, 21]
/** The heights of everything around the text, of the voice button, and of the line with the time. */
const [FRAME_HEIGHT, VOICE_HEIGHT, TIME_HEIGHT] = [36, 38, 30]

/** The approximate height of a message. */
export function guessHeight(message: ChatMessage, before: ChatMessage | undefined): number {
  const lines = message.content.split('\n').map(({ length }) => Math.max(1, Math.ceil(length / LINE_SIGNS)))
  const words = lines.reduce((sum, count) => sum + count, 0) * LINE_HEIGHT
  return (
    words + FRAME_HEIGHT + (message.hasVoice ? VOICE_HEIGHT : 0) + (needsTimeLine(message, before) ? TIME_HEIGHT : 0)
  )
}
