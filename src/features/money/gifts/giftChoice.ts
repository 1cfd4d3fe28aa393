import { newRequestId } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { haptic } from '@/platform/phone'
import { fetchGiftCatalogue, type GiftEvent, type GiftItem, type PendingGift, sendCoinGift } from '@/shared/gifts'
import { type OutboxEntry, outboxFor } from '@/shared/outbox'
import { unsavedTexts } from '@/shared/unsavedTexts'

const gifts = outboxFor('gift', { endsWithRefusal: true })

/** The name under which `unsavedTexts` keeps the message for the next gift. */
const notePlace = (agentId: string) => `gift ${agentId}`

/**
 * Removes gifts from the outbox that were delivered although their answer got lost. The same gift is then a new one.
 */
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
 * Returns the key of an equal gift (with the same message) whose answer got lost, so that sending it again isn't paid
 * twice. If the equal gift is still being sent, this is a second one.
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

/** Lets the user choose and send a gift. `done` receives it while its request is still running. */
export function createGiftChoice(agentId: string, done: (gift: PendingGift) => void) {
  const place = notePlace(agentId)
  const giftPlace = `${place} code`
  const state = stateHolder<GiftChoice>({
    catalogue: [],
    selected: undefined,
    loading: true,
    error: undefined,
    message: unsavedTexts.read(place) ?? '',
  })
  let isSent = false

  /** Keeps the chosen gift with the message, which may not fit another one. */
  function change(changes: Partial<GiftChoice>) {
    state.patch(changes)
    const { message, selected } = state.get()
    unsavedTexts.keep(place, message)
    if (selected) unsavedTexts.keep(giftPlace, selected.giftCode)
  }

  /** Puts the message of the last failed gift back into the field, if that is empty. */
  async function restoreWords() {
    await gifts.ready()
    if (state.get().message) return
    const unsent = gifts.state.get().findLast((entry) => entry.place === agentId && entry.text)
    const taken = unsent && gifts.take(unsent.id)
    if (!taken) return
    change({ message: taken.text })
    unsavedTexts.keep(giftPlace, codeOf(taken))
  }
  const restoring = restoreWords()

  return {
    state: state as Watchable<GiftChoice>,

    async load() {
      state.patch({ loading: true, error: undefined })
      try {
        const [catalogue] = await Promise.all([fetchGiftCatalogue(), restoring])
        const keptCode = state.get().message && unsavedTexts.read(giftPlace)
        const selected = catalogue.find(({ giftCode }) => giftCode === keptCode) ?? catalogue[0]
        state.patch({ catalogue, selected, loading: false })
      } catch (error) {
        state.patch({ error, loading: false })
      }
    },
    select(selected: GiftItem) {
      haptic()
      change({ selected })
    },
    write: (message: string) => change({ message }),

    /** Doesn't wait for the answer: the chat shows whether the gift was delivered. */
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
      // if the chat was closed, nobody else handles the error
      sending.catch(() => {})
      done({ requestId: newRequestId(), gift, message, sentAt: new Date(), sending })
    },
  }
}
