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

/** Something that isn't said in words, such as a poke. */
interface Deed {
  readonly messageType: string
  readonly key: string
  /** What its bubble shows meanwhile. */
  readonly shown?: Partial<MicroChatMessage>
  request(requestId: string, exchange: Exchange): ReturnType<Request>
}

interface SenderOptions {
  readonly road: Road
  readonly input: StateHolder<string>
  /** The user may send words now. */
  readonly isFree: () => boolean
  readonly deliveries: Deliveries
  readonly tellFailure: (error: unknown) => void
}

/** Its answer was lost: the outbox asks until it is found, or until it is time to send the same once more. */
async function findOutcome({ state }: FeatureOutbox, id: string): Promise<'arrived' | 'waits' | 'failed' | 'due'> {
  for (;;) {
    const entry = state.get().find((one) => one.id === id)
    if (!entry) return 'arrived'
    if (!isUnderWay(entry)) return awaitsNetwork(entry) ? 'waits' : 'failed'
    if (patienceLeft(entry) === 0 && !isRunning(entry) && countRepeat(entry)) return 'due'
    await new Promise((done) => setTimeout(done, 500))
  }
}

/** What the last user has begun is nothing to tell the next one. */
const untold = new Promise<never>(() => {})

/** What people can send in a conversation. */
export function createSender({ road, input, isFree, deliveries, tellFailure }: SenderOptions) {
  const { outbox, deeds } = road

  /**
   * What has no words to give back: whoever has sent it hears how it ended. What its entry doesn't hold, such as a picture,
   * can only be sent again from here.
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
     * Can be tapped at any time: it does nothing while there is nothing to send. `facts` are what the message brings along
     * besides itself, gathered while it is on its way already. Answers why the service has refused it, if it has.
     */
    async sendText(facts?: () => Promise<JsonObject>): Promise<unknown> {
      const text = input.get().trim()
      if (!text || !isFree()) return undefined
      const parcel = { box: outbox, key: text, text, message: { messageType: 'TEXT', content: text } }
      // first of all: what has waited for too long may come back into the input as soon as something else goes out
      input.set('')
      const sending = deliveries.deliver(parcel, async (entry, exchange) => road.send(entry, exchange, await facts?.()))
      // without a clear answer the outbox finds out whether it has failed, and the words come back
      const error = await sending.catch((reason) => reason)
      if (!isRefusal(error)) return undefined
      tellFailure(error)
      return error
    },
    /** One at a time: answers nothing, and sends nothing, while another one is being answered. */
    sendSticker(sticker: Sticker): Promise<void> | undefined {
      const { id: stickerId } = sticker
      const isSending = deliveries
        .findUnderWay()
        .some((entry) => entry.details.messageType === 'STICKER' && patienceLeft(entry) > 0)
      const message = { messageType: 'STICKER', stickerId, shown: { stickerId, sticker } }
      const parcel = { box: outbox, key: `sticker ${stickerId}`, message }
      return isSending ? undefined : deliverSurely(parcel, road.send).catch(tellFailure)
    },
    /** `name` stands for the picture until the service has it; `upload` answers its address there. */
    async sendPicture(name: string, upload: (entry: OutboxEntry) => Promise<string>): Promise<void> {
      const message = { messageType: 'IMAGE', shown: { image: { imageUrl: name } } }
      let imageUrl: string | undefined
      const send: Request = async (entry, exchange) => {
        // a message whose picture never arrived wasn't sent either
        imageUrl ??= await followDelivery(entry.id, exchange, () => upload(entry))
        return road.send({ ...entry, details: { ...entry.details, imageUrl } }, exchange)
      }
      await deliverSurely({ box: outbox, key: name, message }, send).catch(tellFailure)
    },
    /** Fails when the service says no, or when nobody can tell what it has made of it. */
    async act({ messageType, key, shown, request }: Deed): Promise<void> {
      if (!deeds) return
      // when the answer gets lost, the same id once more brings it
      const send: Request = (entry, exchange) =>
        followRequest(entry.id, exchange, (line) => setSurely(() => request(requestIdOf(entry), line)))
      await deliverSurely({ box: deeds, key, message: { messageType, shown } }, send)
    },
  }
}
