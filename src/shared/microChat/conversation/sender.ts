import type { StateHolder } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import { session } from '@/core/session'
import {
  type FeatureOutbox,
  isRefusal,
  isRunning,
  isUnderWay,
  type OutboxEntry,
  patienceLeft,
  setSurely,
} from '@/shared/outbox'
import type { Exchange } from '../api'
import type { MicroChatMessage } from '../records/message'
import type { Sticker } from '../records/sticker'
import { awaitsNetwork, countRepeat } from '../repeats'
import { followDelivery, followRequest } from '../requestProgress'
import type { Road } from '../roads'
import { requestIdOf } from '../sentMessages'
import type { Deliveries, Parcel, Request } from './deliveries'

/** An action without text, such as a poke. */
interface Deed {
  readonly messageType: string
  readonly key: string
  /** What its bubble shows until there is an answer. */
  readonly shown?: Partial<MicroChatMessage>
  request(requestId: string, exchange: Exchange): ReturnType<Request>
}

interface SenderOptions {
  readonly road: Road
  readonly input: StateHolder<string>
  /** Whether the user can send a text now. */
  readonly isFree: () => boolean
  readonly deliveries: Deliveries
  readonly tellFailure: (error: unknown) => void
}

/** After a lost answer: waits until the outbox has found out the outcome, or until it is time to send it again. */
async function findOutcome({ state }: FeatureOutbox, id: string): Promise<'arrived' | 'waits' | 'failed' | 'due'> {
  for (;;) {
    const entry = state.get().find((one) => one.id === id)
    if (!entry) return 'arrived'
    if (!isUnderWay(entry)) return awaitsNetwork(entry) ? 'waits' : 'failed'
    if (patienceLeft(entry) === 0 && !isRunning(entry) && countRepeat(entry)) return 'due'
    await new Promise((done) => setTimeout(done, 500))
  }
}

/** Never settles, so that the next user doesn't hear how requests of the last one have ended. */
const untold = new Promise<never>(() => {})

/** The functions for sending something in a conversation. */
export function createSender({ road, input, isFree, deliveries, tellFailure }: SenderOptions) {
  const { outbox, deeds } = road

  /**
   * For everything without a text that could be given back. Resolves when it has arrived, and sends it again if
   * necessary: the outbox can't do that, because it doesn't store pictures, for example.
   */
  function deliverSurely(parcel: Parcel, request: Request): Promise<void> {
    const user = session.generation()
    let id = ''
    const attempt = (): Promise<void> =>
      deliveries
        .deliver(parcel, (entry, exchange) => {
          id = entry.id
          return request(entry, exchange)
        })
        .catch(async (error) => {
          const outcome = isRefusal(error) ? 'failed' : await findOutcome(parcel.box, id)
          if (outcome === 'failed') throw error
          if (outcome === 'due') await attempt()
        })
    return attempt().finally(() => (user === session.generation() ? undefined : untold))
  }

  return {
    /**
     * Sends the text of the input, if there is any. `facts` returns further data for the message, which is collected
     * while the message is already visible. Returns the error after a refusal.
     */
    async sendText(facts?: () => Promise<JsonObject>): Promise<unknown> {
      const text = input.get().trim()
      if (!text || !isFree()) return undefined
      const parcel = { box: outbox, key: text, text, message: { messageType: 'TEXT', content: text } }
      // before sending, because that may put an older text back into the input
      input.set('')
      const sending = deliveries.deliver(parcel, async (entry, exchange) => road.send(entry, exchange, await facts?.()))
      // after a lost answer the outbox finds out the outcome, and gives the text back if necessary
      const error = await sending.catch((reason) => reason)
      if (!isRefusal(error)) return undefined
      tellFailure(error)
      return error
    },
    /** Returns undefined and sends nothing while another sticker is waiting for its answer. */
    sendSticker(sticker: Sticker): Promise<void> | undefined {
      const { id: stickerId } = sticker
      const isSending = deliveries
        .findUnderWay()
        .some((entry) => entry.details.messageType === 'STICKER' && patienceLeft(entry) > 0)
      const message = { messageType: 'STICKER', stickerId, shown: { stickerId, sticker } }
      const parcel = { box: outbox, key: `sticker ${stickerId}`, message }
      return isSending ? undefined : deliverSurely(parcel, road.send).catch(tellFailure)
    },
    /** `name` identifies the picture until it is uploaded; `upload` returns its address. */
    async sendPicture(name: string, upload: (entry: OutboxEntry) => Promise<string>): Promise<void> {
      const message = { messageType: 'IMAGE', shown: { image: { imageUrl: name } } }
      let imageUrl: string | undefined
      const send: Request = async (entry, exchange) => {
        // uploads only once; if that fails, the message counts as not sent
        imageUrl ??= await followDelivery(entry.id, exchange, () => upload(entry))
        return road.send({ ...entry, details: { ...entry.details, imageUrl } }, exchange)
      }
      await deliverSurely({ box: outbox, key: name, message }, send).catch(tellFailure)
    },
    /** Fails after a refusal, or if the outcome can't be found out. */
    async act({ messageType, key, shown, request }: Deed): Promise<void> {
      if (!deeds) return
      // after a lost answer, the same request id returns it
      const send: Request = (entry, exchange) =>
        followRequest(entry.id, exchange, (line) => setSurely(() => request(requestIdOf(entry), line)))
      await deliverSurely({ box: deeds, key, message: { messageType, shown } }, send)
    },
  }
}
