import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { textOf } from '@/core/json'
import type { OutboxEntry } from '@/shared/outbox'
import { createUnsentPlaces } from '@/shared/talk/unsentPlaces'
import type { SmsMessage } from './records'
import { findOwnText } from './smsOutbox'

const bubbleId = ({ id }: OutboxEntry) => `local-${id}`

const showEntry = (entry: OutboxEntry): SmsMessage => ({
  id: bubbleId(entry),
  isMine: true,
  content: entry.text,
  time: new Date(entry.at),
})

/** All messages of a conversation: those that were loaded, that came as answers, and that are being sent. */
export function createShownTexts(load: () => Promise<SmsMessage[]>) {
  const served = asyncHolder(load)
  const shown = stateHolder<readonly SmsMessage[]>([])
  const places = createUnsentPlaces<SmsMessage>()
  /** Messages that came as answers. A load that was started earlier may not contain them. */
  let recent: readonly SmsMessage[] = []

  const readLoaded = () => served.state.get().value ?? []
  const join = (texts: readonly SmsMessage[], more: readonly SmsMessage[]) => [
    ...texts,
    ...more.filter(({ id }) => !texts.some((known) => known.id === id)),
  ]
  const readArrived = () => join(readLoaded(), recent)

  return {
    served,
    /** Oldest first. */
    shown: shown as Watchable<readonly SmsMessage[]>,
    readArrived,
    isLoaded: (entry: OutboxEntry) => findOwnText(readLoaded(), entry) !== undefined,
    learn(texts: readonly SmsMessage[]) {
      recent = join(recent, texts)
    },
    /** Call this when a message is sent for the first time or again: it is then shown below all others. */
    say(entry: OutboxEntry) {
      const last = shown.get().findLast(({ id }) => id !== bubbleId(entry))
      places.say(bubbleId(entry), last?.id ?? '')
    },
    /** `unsent` must be in the order in which the user first sent the messages. */
    show(unsent: readonly OutboxEntry[]) {
      const arrived = readArrived()
      const waiting = unsent.filter((entry) => {
        const sent = findOwnText(arrived, entry)
        if (sent) places.settle(bubbleId(entry), sent.id)
        return !sent
      })
      const bubbles = waiting.map((entry) => ({ message: showEntry(entry), after: textOf(entry.details.after) }))
      shown.set(places.insert(arrived, bubbles))
    },
  }
}
