import { session } from '@/core/session'
import { askPatiently, type Finding, isRunning, type Line, type OutboxEntry, outboxFor } from '@/shared/outbox'
import { fetchSmsConversations, fetchSmsMessages, LONGEST_ANSWER, sendSms } from './api'
import type { SmsExchange, SmsMessage } from './records'

/** Several texts can be in doubt at a time: one question is enough for all. */
const questions = new Map<string, Promise<unknown>>()
function askOnce<T>(what: string, ask: () => Promise<T>): Promise<T> {
  const name = `${session.generation()} ${what}`
  const known = questions.get(name) as Promise<T> | undefined
  const answer = known ?? ask().finally(() => questions.delete(name))
  questions.set(name, answer)
  return answer
}

/** Texts that the service hasn't clearly answered. The place is the number, the key the text. */
export const smsOutbox = outboxFor('sms', {
  async lookUp(entry): Promise<Finding> {
    if (isRunning(entry)) return 'working'
    const talks = await askOnce('talks', fetchSmsConversations)
    const talk = talks.find(({ phoneNumber }) => phoneNumber === entry.place)
    const messages = talk ? await askOnce(talk.id, () => fetchSmsMessages(talk.id)) : []
    const sent = findOwnText(messages, entry)
    if (!sent) return 'absent'
    const hasReply = messages.slice(messages.indexOf(sent)).some(({ isMine }) => !isMine)
    return hasReply || Date.now() - entry.at > LONGEST_ANSWER ? 'answered' : 'working'
  },
})

export const deliver = ({ id, place, text }: OutboxEntry, { signal }: Line): Promise<SmsExchange> =>
  askPatiently(id, signal, (line) => sendSms(place, text, id, line))

/** What is kept beside a text, to know it again and to show it where it was said. */
export const detailsOf = (messages: readonly SmsMessage[], isFirst: boolean) => ({
  isFirst,
  after: messages.at(-1)?.id ?? '',
  lastOwn: messages.findLast(({ isMine }) => isMine)?.id ?? '',
})

/**
 * The service tells no request ids. A text has arrived when the same words stand behind the user's last one that was
 * known; where none was, they must be the last.
 */
export function findOwnText(messages: readonly SmsMessage[], { text, details }: OutboxEntry): SmsMessage | undefined {
  const own = messages.filter(({ isMine }) => isMine)
  const known = own.findIndex(({ id }) => id === details.lastOwn)
  return own.slice(known < 0 ? -1 : known + 1).find(({ content }) => content === text)
}
