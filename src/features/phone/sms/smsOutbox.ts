import { session } from '@/core/session'
import { askPatiently, type Finding, isRunning, type Line, type OutboxEntry, outboxFor } from '@/shared/outbox'
import { fetchSmsConversations, fetchSmsMessages, LONGEST_ANSWER, sendSms } from './api'
import type { SmsExchange, SmsMessage } from './records'

/** Running requests by name. Several messages may be without a clear answer, and can share one request. */
const questions = new Map<string, Promise<unknown>>()
function askOnce<T>(what: string, ask: () => Promise<T>): Promise<T> {
  const name = `${session.generation()} ${what}`
  const known = questions.get(name) as Promise<T> | undefined
  const answer = known ?? ask().finally(() => questions.delete(name))
  questions.set(name, answer)
  return answer
}

/** Messages without a clear answer. The place is the phone number, the key is the text. */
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

/** Stored with a message, in order to recognize it among those of the service and to show it at its position. */
export const detailsOf = (messages: readonly SmsMessage[], isFirst: boolean) => ({
  isFirst,
  after: messages.at(-1)?.id ?? '',
  lastOwn: messages.findLast(({ isMine }) => isMine)?.id ?? '',
})

/**
 * Finds a sent message among those of the service, which have no request ids. It is the first one with the same text
 * after the user's last message that was known before. If that one can't be found, only the user's newest message
 * counts.
 */
export function findOwnText(messages: readonly SmsMessage[], { text, details }: OutboxEntry): SmsMessage | undefined {
  const own = messages.filter(({ isMine }) => isMine)
  const known = own.findIndex(({ id }) => id === details.lastOwn)
  return own.slice(known < 0 ? -1 : known + 1).find(({ content }) => content === text)
}
