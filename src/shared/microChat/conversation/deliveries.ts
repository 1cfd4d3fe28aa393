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

/** Something to send: a text, a picture, a poke. */
export interface Parcel {
  readonly box: FeatureOutbox
  /** Until there is an answer, a parcel with the same key is a repeat. */
  readonly key: string
  readonly text?: string
  readonly message: JsonObject
}

/** Returns the messages of the whole turn, or undefined if they must be loaded. */
export type Request = (entry: OutboxEntry, exchange: Exchange) => Promise<Messages | undefined>

interface DeliveriesOptions {
  readonly road: Road
  readonly conversationKey: string
  readonly log: MessageLog
  /** Called when something was sent, has arrived or failed. */
  readonly changed: () => void
  /** Called with the messages of the turn, or with undefined if they must be loaded. */
  readonly answered: (turn: Messages | undefined) => void
  /** Called with each error, also if the user is told elsewhere. */
  readonly failed: (error: unknown) => void
}

/** Sends everything of one conversation, and keeps what isn't answered yet. */
export function createDeliveries({ road, conversationKey, log, changed, answered, failed }: DeliveriesOptions) {
  const { outbox } = road
  const boxes = boxesOf(road)
  const places = createUnsentPlaces<MicroChatMessage>()
  let all: readonly Delivery[] = []

  const isHere = ({ place }: OutboxEntry) => place === conversationKey
  const find = (id: string) => all.find(({ entry }) => entry.id === id)
  const findOpen = () => all.flatMap(({ entry, isFormer }) => (isFormer || entry.isHidden ? [] : entry))

  /** Updates the deliveries, and returns those that are still in the outbox. */
  function readOutbox(): readonly Delivery[] {
    const kept = boxes.flatMap(({ state }) => state.get()).filter(isHere)
    all = followOutbox(all, kept)
    return all.filter(({ entry }) => kept.includes(entry))
  }

  /** Finds the message of an entry in the log; -1 if the service doesn't have it. */
  function locate(entry: OutboxEntry): number {
    const { messages } = log.get()
    const index = findOwnMessage(messages, entry)
    const own = messages[index]
    if (own) places.settle(entry.id, own.id)
    return index
  }

  /** Whether it has arrived, also if that was before a restart. */
  const isDelivered = (entry: OutboxEntry) => find(entry.id)?.progress === 'delivered' || locate(entry) >= 0

  /** Inserts messages that the service doesn't have yet at the position where they were written. */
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

  /** Asks the service to summarize the conversation if it has become long enough. */
  const checkSummary = ({ text }: OutboxEntry) => text && void checkConversationSummary(conversationKey).catch(() => {})

  /** Sends something once. Fails with the error of `request`. */
  async function deliver(parcel: Parcel, request: Request): Promise<void> {
    // not a repeat of something from another conversation, or of something that is sent when the network returns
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
      // below all others, also if the user sends it again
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

  /** Removes an entry whose answer is known or no longer needed. */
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

    /** Sends a message again that has probably got lost. */
    repeatLost() {
      const own = outbox.state.get().filter((entry) => isHere(entry) && !find(entry.id)?.isFormer)
      const entry = takeDueRepeat(own)
      // the entry's state shows the outcome
      if (entry) send({ ...entry, box: outbox, message: entry.details }, road.send).catch(() => {})
    },
    /** Removes a message that was refused or never arrived. Returns false if there is no such message. */
    discard(id: string): boolean {
      const delivery = find(id)
      // Coins may have arrived after all, so their entry is kept: a repeat must not be paid again.
      if (delivery?.entry.state === 'undelivered' && !delivery.entry.text) outbox.hide(id)
      else if (delivery) forget(id)
      return delivery !== undefined
    },
    /** Calls `load`, and returns the turns that were answered elsewhere. Undefined if a newer load has begun. */
    async read(load: () => Promise<boolean>): Promise<readonly Messages[] | undefined> {
      readOutbox()
      all = markAnswers(all, 'loading')
      if (!(await load())) return undefined
      const read = all.filter(({ answer }) => answer === 'loading')
      // keep those whose text still has to be removed from the input
      all = all.filter((one) => !read.includes(one) || one.entry.isFound)
      const there = read.map(({ entry }) => entry).filter((entry) => locate(entry) >= 0)
      there.forEach(checkSummary)
      return there.map((entry) => log.get().messages.slice(locate(entry)))
    },
    /** Call this when the conversation was cleared or replaced by another one. */
    leave() {
      all = all.map((one) => ({ ...one, isFormer: true }))
    },
    close() {
      for (const stop of stops) stop()
    },
  }
}

export type Deliveries = ReturnType<typeof createDeliveries>
