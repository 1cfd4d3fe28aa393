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

/** All texts of one thread: what the service has, what came with answers, and what is on its way. */
export function createShownTexts(load: () => Promise<SmsMessage[]>) {
  const served = asyncHolder(load)
  const shown = stateHolder<readonly SmsMessage[]>([])
  const places = createUnsentPlaces<SmsMessage>()
  /** Came with answers. A load that began before may not have them. */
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
    /** It goes out now, perhaps once more: it stands below all others. */
    say(entry: OutboxEntry) {
      const last = shown.get().findLast(({ id }) => id !== bubbleId(entry))
      places.say(bubbleId(entry), last?.id ?? '')
    },
    /** `unsent` in the order in which it was first said. */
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
