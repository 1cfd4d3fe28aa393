import { afterPaint } from '@/core/afterPaint'
import type { JsonObject } from '@/core/json'
import { type MicroChatMessage, readMicroChatMessage } from '../records/message'
import { sortMessages } from '../records/messageList'

/** The number of messages that are shown before the others are read. */
const NEWEST = 60
/** Whether it is worth showing the newest ones first. */
export const isLong = (lines: readonly JsonObject[]) => lines.length > 2 * NEWEST
/** With fewer messages, they would move when the others are added. */
export const fillsScreen = (lines: readonly JsonObject[]) => lines.length >= NEWEST / 3
/** After so many milliseconds of reading, the page gets time to respond. */
const TURN_MS = 6

const untilPainted = () => new Promise<void>((done) => void afterPaint(done))

function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false
  const [fields, others] = [one as JsonObject, other as JsonObject]
  const keys = Object.keys(fields)
  if (keys.length !== Object.keys(others).length) return false
  for (const key of keys) if (!isSame(fields[key], others[key])) return false
  return true
}

/**
 * Reads the messages of one conversation. The service always sends all of them, perhaps thousands. Unchanged ones keep
 * their record, so that only changed ones are rendered again.
 */
export function createMessageReader() {
  const known = new Map<unknown, { readonly fields: JsonObject; readonly message: MicroChatMessage }>()

  function read(fields: JsonObject, id = fields.id): MicroChatMessage {
    const last = known.get(id)
    if (last && isSame(last.fields, fields)) return last.message
    const message = readMicroChatMessage(id === fields.id ? fields : { ...fields, id })
    if (id !== undefined) known.set(id, { fields, message })
    return message
  }

  /** For one list. If two messages have the same id, the later one gets another, because rows need different ids. */
  function createListReader() {
    const counts = new Map<unknown, number>()
    return (fields: JsonObject) => {
      const { id } = fields
      const count = (counts.get(id) ?? 0) + 1
      counts.set(id, count)
      return read(fields, count > 1 && id !== undefined ? `${id}#${count}` : id)
    }
  }

  return {
    /** Reads only the newest messages. */
    readNewest: (lines: readonly JsonObject[]): MicroChatMessage[] =>
      sortMessages(lines.slice(-NEWEST).map(createListReader())),

    /** Reads all, oldest first. Long conversations are read in several steps, so that the page stays responsive. */
    async readAll(lines: readonly JsonObject[], isWanted: () => boolean): Promise<MicroChatMessage[]> {
      const messages: MicroChatMessage[] = []
      const readNext = createListReader()
      // let the newest ones appear first
      if (isLong(lines)) await untilPainted()
      let start = performance.now()
      for (const fields of lines) {
        messages.push(readNext(fields))
        if (messages.length % 50 > 0 || performance.now() - start < TURN_MS) continue
        await untilPainted()
        if (!isWanted()) break
        start = performance.now()
      }
      return sortMessages(messages)
    },
  }
}
