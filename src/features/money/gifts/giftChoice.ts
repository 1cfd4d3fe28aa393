import { newRequestId } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { haptic } from '@/platform/phone'
import { fetchGiftCatalogue, type GiftEvent, type GiftItem, type PendingGift, sendCoinGift } from '@/shared/gifts'
import { type OutboxEntry, outboxFor } from '@/shared/outbox'
import { unsavedTexts } from '@/shared/unsavedTexts'

const gifts = outboxFor('gift', { endsWithRefusal: true })

/** While the sheet is closed, what was written for the next gift waits there. */
const notePlace = (agentId: string) => `gift ${agentId}`

/** A gift whose answer got lost is found among those delivered: the same one once more is then a new gift. */
export async function settleGifts(agentId: string, delivered: readonly GiftEvent[]): Promise<void> {
  await gifts.ready()
  for (const { id, place, state, text, details } of gifts.state.get()) {
    const isIt = ({ giftAssetKey, message, createdAt }: GiftEvent) =>
      giftAssetKey === details.assetKey && message.trim() === text && createdAt.getTime() > Number(details.since)
    if (place !== agentId || state === 'sending' || !delivered.some(isIt)) continue
    await gifts.settle(id)
    if (unsavedTexts.read(notePlace(agentId)) === text) unsavedTexts.drop(notePlace(agentId))
  }
}

const codeOf = ({ key }: OutboxEntry) => key.split('\n')[0] ?? ''

/**
 * The same gift with the same words is a repeat when the answer to the last one got lost. While that one is still on its
 * way it is a second gift.
 */
const findLostKey = (agentId: string, { giftCode }: GiftItem, message: string): string | undefined =>
  gifts.state
    .get()
    .find(
      (entry) =>
        entry.place === agentId && entry.state !== 'sending' && codeOf(entry) === giftCode && entry.text === message,
    )?.key

interface GiftChoice {
  readonly catalogue: readonly GiftItem[]
  readonly selected: GiftItem | undefined
  readonly loading: boolean
  readonly error: unknown
  readonly message: string
}

/** Choosing and sending a gift. `done` gets the gift while its request still runs. */
export function createGiftChoice(agentId: string, done: (gift: PendingGift) => void) {
  const place = notePlace(agentId)
  const state = stateHolder<GiftChoice>({
    catalogue: [],
    selected: undefined,
    loading: true,
    error: undefined,
    message: unsavedTexts.read(place) ?? '',
  })
  let isSent = false

  function write(message: string) {
    state.patch({ message })
    unsavedTexts.keep(place, message)
  }

  /** What was written to a gift that didn't go out belongs to the user again; one note at a time. */
  async function restoreWords(): Promise<string> {
    await gifts.ready()
    if (state.get().message) return ''
    const unsent = gifts.state.get().findLast((entry) => entry.place === agentId && entry.text)
    const taken = unsent && gifts.take(unsent.id)
    if (taken) write(taken.text)
    return taken ? codeOf(taken) : ''
  }
  const restoring = restoreWords()

  return {
    state: state as Watchable<GiftChoice>,

    async load() {
      state.patch({ loading: true, error: undefined })
      try {
        const [catalogue, lastCode] = await Promise.all([fetchGiftCatalogue(), restoring])
        const selected = catalogue.find(({ giftCode }) => giftCode === lastCode) ?? catalogue[0]
        state.patch({ catalogue, selected, loading: false })
      } catch (error) {
        state.patch({ error, loading: false })
      }
    },
    select(selected: GiftItem) {
      haptic()
      state.patch({ selected })
    },
    write,

    /** Nobody waits here: the chat goes on and tells what becomes of the gift. */
    send() {
      const { selected: gift, message: written } = state.get()
      if (!gift || isSent) return
      isSent = true
      haptic('medium')
      const message = written.trim()
      const draft = {
        place: agentId,
        key: findLostKey(agentId, gift, message) ?? `${gift.giftCode}\n${newRequestId()}`,
        text: message,
        details: { assetKey: gift.assetKey, since: serviceTime() - CLOCK_ERROR_MS },
      }
      const sending = gifts.send(draft, ({ id }) =>
        sendCoinGift({ requestId: id, agentId, giftCode: gift.giftCode, message }),
      )
      unsavedTexts.drop(place)
      // whoever opened the sheet may have gone
      sending.catch(() => {})
      done({ requestId: newRequestId(), gift, message, sentAt: new Date(), sending })
    },
  }
}
