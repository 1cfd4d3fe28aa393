import { type JsonObject, textOf } from '@/core/json'
import { onNetworkReturn } from '@/platform/network'
import { checkConversationSummary } from '@/shared/archives'
import { type FeatureOutbox, isUnderWay, type OutboxEntry } from '@/shared/outbox'
import { createUnsentPlaces } from '@/shared/talk/unsentPlaces'
import { type Delivery, followOutbox, markAnswers } from '@/shared/talk/unsentWords'
import type { Exchange } from '../api'
import type { MicroChatMessage } from '../records/message'
import { awaitsNetwork, isRepeated, takeDueRepeat } from '../repeats'
import { boxesOf, type Road } from '../roads'
import { bubbleOf, completeTurn, findOwnMessage, hasBubble, placeNow } from '../sentMessages'
import type { MessageLog } from './messageLog'

type Messages = readonly MicroChatMessage[]

/** What somebody sends: words, a picture, a poke. */
export interface Parcel {
  readonly box: FeatureOutbox
  /** The same once more is a repeat until it has been answered. */
  readonly key: string
  readonly text?: string
  readonly message: JsonObject
}

/** Answers the whole turn; nothing when only a load can tell what is new. */
export type Request = (entry: OutboxEntry, exchange: Exchange) => Promise<Messages | undefined>

interface DeliveriesOptions {
  readonly road: Road
  readonly conversationKey: string
  readonly log: MessageLog
  /** Something has gone out, arrived or failed. */
  readonly changed: () => void
  /** Told the turn, or nothing when only a load can tell what is new. */
  readonly answered: (turn: Messages | undefined) => void
  /** Told why something didn't arrive, whoever tells the user. */
  readonly failed: (error: unknown) => void
}

/** Sends what belongs to one conversation, and knows what isn't answered yet. */
export function createDeliveries({ road, conversationKey, log, changed, answered, failed }: DeliveriesOptions) {
  const { outbox } = road
  const boxes = boxesOf(road)
  const places = createUnsentPlaces<MicroChatMessage>()
  let all: readonly Delivery[] = []

  const isHere = ({ place }: OutboxEntry) => place === conversationKey
  const find = (id: string) => all.find(({ entry }) => entry.id === id)
  const findOpen = () => all.flatMap(({ entry, isFormer }) => (isFormer || entry.isHidden ? [] : entry))

  /** Answers what the outbox holds. */
  function readOutbox(): readonly Delivery[] {
    const kept = boxes.flatMap(({ state }) => state.get()).filter(isHere)
    all = followOutbox(all, kept)
    return all.filter(({ entry }) => kept.includes(entry))
  }

  /** Where the service has it. */
  function locate(entry: OutboxEntry): number {
    const { messages } = log.get()
    const index = findOwnMessage(messages, entry)
    const own = messages[index]
    if (own) places.settle(entry.id, own.id)
    return index
  }

  /** Also before the app was closed. */
  const isDelivered = (entry: OutboxEntry) => find(entry.id)?.progress === 'delivered' || locate(entry) >= 0

  /** What the service doesn't have yet stands among `messages`, where it was said. */
  function addBubbles(messages: Messages): Messages {
    const unsent = findOpen().filter((entry) => hasBubble(entry) && locate(entry) < 0)
    if (unsent.length === 0) return messages
    const bubbles = unsent.map((entry) => {
      return { message: bubbleOf(entry, isDelivered(entry)), after: textOf(entry.details.after) }
    })
    return places.insert(messages, bubbles)
  }

  const note = (id: string, progress: Delivery['progress']) => {
    all = all.map((one) => (one.entry.id === id ? { ...one, progress } : one))
  }

  /** Enough may have been said by now for the agent to remember it. */
  const checkSummary = ({ text }: OutboxEntry) => text && void checkConversationSummary(conversationKey).catch(() => {})

  /** Once, and fails as `request` does. */
  async function deliver(parcel: Parcel, request: Request): Promise<void> {
    // what was said in another conversation was something else, and what waits for the network goes out by itself
    const others = all.filter(({ entry, isFormer }) => isFormer || awaitsNetwork(entry)).map(({ entry }) => entry.key)
    let { key } = parcel
    while (others.includes(key)) key += ' (new)'
    await send({ ...parcel, key }, request)
  }

  async function send({ box, key, text = '', message }: Parcel, request: Request): Promise<void> {
    const known = box.state.get().find((entry) => isHere(entry) && entry.key === key)
    const details = known?.details ?? { ...message, ...placeNow(log.get().messages) }
    const sending = box.send({ place: conversationKey, key, text, details }, async (entry, { signal }) => {
      note(entry.id, 'sent')
      // below everything else, also when it is said once more
      const others = addBubbles(log.get().messages).filter(({ id }) => id !== entry.id)
      if (!isRepeated(entry)) places.say(entry.id, others.at(-1)?.id ?? '')
      const onDelivered = () => {
        note(entry.id, 'delivered')
        changed()
      }
      const turn = await request(entry, { signal, onDelivered })
      checkSummary(entry)
      if (find(entry.id)?.isFormer) return
      note(entry.id, 'settled')
      answered(turn && completeTurn(turn, entry, log.get().messages.at(-1)))
    })
    sending.catch(failed)
    await sending
  }

  /** Its answer is known, or of no use. */
  function forget(id: string) {
    note(id, 'settled')
    void outbox.settle(id)
  }

  const stops = [...boxes.map((box) => box.state.watch(changed)), onNetworkReturn(changed)]
  return {
    deliver,
    forget,
    addBubbles,
    isDelivered,
    findOpen,
    findUnderWay: () => findOpen().filter(isUnderWay),
    has: (answer: Delivery['answer']) => all.some((one) => one.answer === answer),
    readOutbox,

    /** What seems to have got lost goes out again by itself. */
    repeatLost() {
      const own = outbox.state.get().filter((entry) => isHere(entry) && !find(entry.id)?.isFormer)
      const entry = takeDueRepeat(own)
      // its entry tells what becomes of it
      if (entry) send({ ...entry, box: outbox, message: entry.details }, road.send).catch(() => {})
    },
    /** The service never had it, or has refused it: it is no longer to be seen. Answers whether there was such a thing. */
    discard(id: string): boolean {
      const delivery = find(id)
      // coins that had arrived after all are not to be paid again; words once more are a new message
      if (delivery?.entry.state === 'undelivered' && !delivery.entry.text) outbox.hide(id)
      else if (delivery) forget(id)
      return delivery !== undefined
    },
    /** Has `load` bring what was answered elsewhere. Answers the turns, unless another load counts. */
    async read(load: () => Promise<boolean>): Promise<readonly Messages[] | undefined> {
      readOutbox()
      all = markAnswers(all, 'loading')
      if (!(await load())) return undefined
      const read = all.filter(({ answer }) => answer === 'loading')
      // words that were given back still have to leave the input
      all = all.filter((one) => !read.includes(one) || one.entry.isFound)
      const there = read.map(({ entry }) => entry).filter((entry) => locate(entry) >= 0)
      there.forEach(checkSummary)
      return there.map((entry) => log.get().messages.slice(locate(entry)))
    },
    /** The log begins anew. */
    leave() {
      all = all.map((one) => ({ ...one, isFormer: true }))
    },
    close() {
      for (const stop of stops) stop()
    },
  }
}

export type Deliveries = ReturnType<typeof createDeliveries>
