import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import {
  awaitLanding,
  changeSurely,
  isLost,
  isOfOtherTab,
  type OutboxEntry,
  outboxFor,
  setSurely,
} from '@/shared/outbox'
import { fetchTimeMailLetters, type LetterToSend, sendTimeMailLetter } from '../api'
import { type TimeMailLetter, UNTITLED } from '../letter'
import { sentLetters } from './sentLetters'

const outbox = outboxFor('time mail', { endsWithRefusal: true, isMeantOnce: true })

/** Identifies a letter among the sent ones if its answer got lost. */
type Traces = Pick<LetterToSend, 'agentId' | 'subject' | 'body'> & { since: number }

type Written = Pick<LetterToSend, 'subject' | 'body' | 'paperCode' | 'stampCode' | 'isReplyRequested'>

const keyOf = ({ subject, body, paperCode, stampCode, isReplyRequested }: Written, delivery: string) =>
  JSON.stringify([subject, body, paperCode, stampCode, isReplyRequested, delivery])

const tracesOf = ({ details }: OutboxEntry) => details as unknown as Traces

/**
 * Sending the same letter again is a repeat until the service has answered, so that the user only pays once.
 * `scheduledAt` isn't compared, because "now" is different each time.
 */
export async function sendOnce(letter: LetterToSend, delivery: string): Promise<TimeMailLetter> {
  const { agentId, subject, body } = letter
  const key = keyOf(letter, delivery)
  await outbox.ready()
  const sentBefore = outbox.state
    .get()
    .find((entry) => entry.place === agentId && entry.key === key && entry.state !== 'refused')
  // for a repeat, it may be the first try that has arrived
  const since = sentBefore ? tracesOf(sentBefore).since : serviceTime() - CLOCK_ERROR_MS
  const details = { agentId, subject, body, since }
  let requestId = ''
  const send = () =>
    outbox.send({ place: agentId, key, details }, ({ id }) => {
      requestId = id
      return sendTimeMailLetter(letter, id)
    })
  const sent = await changeSurely(
    () => setSurely(send),
    async () => {
      const { items } = await fetchTimeMailLetters('SENT', 0)
      const found = items.find((one) => isMadeOf(one, details))
      if (found) await outbox.settle(requestId)
      return found
    },
  )
  // the same text on another paper may be in the outbox, and `findArrived` would take this letter for it
  for (const entry of outbox.state.get())
    if (entry.state !== 'sending' && isMadeOf(sent, tracesOf(entry))) await outbox.settle(entry.id)
  sentLetters.set((count) => count + 1)
  return sent
}

const isMadeOf = (letter: TimeMailLetter, { agentId, subject, body, since }: Traces) =>
  letter.agentId === agentId &&
  letter.body === body &&
  letter.subject === (subject || UNTITLED) &&
  (letter.createTime?.getTime() ?? 0) > since

/** Waits until other letters without a clear answer can no longer arrive. */
export async function awaitOthers(letter: Written & { readonly delivery: string }): Promise<void> {
  const key = keyOf(letter, letter.delivery)
  await awaitLanding(outbox.state.get().filter((entry) => isLost(entry) && entry.key !== key))
}

/**
 * Returns the letters that have arrived although they got no clear answer, and removes them from the outbox, so the
 * caller must tell the user. `isMeant` selects the letters to look for. Rejects if the service can't be asked.
 */
export async function findArrived(isMeant: (sent: Traces) => boolean = () => true): Promise<readonly Traces[]> {
  await outbox.ready()
  const unsure: OutboxEntry[] = []
  for (const entry of outbox.state.get()) {
    // the letter is still open in another tab, which would send it again if it were removed from the outbox
    if (isLost(entry) && isMeant(tracesOf(entry)) && !(await isOfOtherTab(entry))) unsure.push(entry)
  }
  if (unsure.length === 0) return []
  const { items } = await fetchTimeMailLetters('SENT', 0)
  const arrived = unsure.filter((entry) => items.some((letter) => isMadeOf(letter, tracesOf(entry))))
  for (const { id } of arrived) await outbox.settle(id)
  return arrived.map(tracesOf)
}
