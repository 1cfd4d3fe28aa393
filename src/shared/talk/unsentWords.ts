import type { StateHolder } from '@/core/holders'
import { type FeatureOutbox, isUnderWay, type OutboxEntry } from '@/shared/outbox'
import { withReturned } from './returnedWords'

/** Something that was sent in a conversation, until the conversation shows its outcome. */
export interface Delivery {
  readonly entry: OutboxEntry
  /** Undefined if it was sent before this page opened, or in another tab. */
  readonly progress?: 'sent' | 'delivered' | 'settled'
  /** The service has answered, but not to this page: the messages must be loaded again, or are just being loaded. */
  readonly answer?: 'unread' | 'loading'
  /** It belongs to a conversation that was cleared, or replaced by another one. */
  readonly isFormer?: boolean
}

/**
 * Updates the deliveries from the outbox. An entry that has disappeared there without an answer to this page was
 * answered elsewhere, and stays visible until the answer is loaded. Returns all in the order in which they were sent.
 */
export function followOutbox(known: readonly Delivery[], kept: readonly OutboxEntry[]): readonly Delivery[] {
  const isAnswered = ({ entry: { id, state }, progress }: Delivery) =>
    progress !== 'settled' && state !== 'returned' && state !== 'refused' && !kept.some((entry) => entry.id === id)
  const answered = known.filter(isAnswered).map((one): Delivery => ({ ...one, answer: one.answer ?? 'unread' }))
  const open = kept.map((entry): Delivery => {
    const delivery = known.find((one) => one.entry.id === entry.id)
    return { ...delivery, entry, answer: entry.isFound ? (delivery?.answer ?? 'unread') : undefined }
  })
  return [...answered, ...open].sort((one, other) => one.entry.order - other.entry.order)
}

/** Marks what was answered elsewhere: it is being loaded now, or couldn't be loaded. */
export const markAnswers = (all: readonly Delivery[], answer: Delivery['answer']): readonly Delivery[] =>
  all.map((one) => (one.answer ? { ...one, answer } : one))

interface TalkFacts {
  /** The service has the text. */
  readonly isThere: boolean
  /** The service was asked about all entries without a clear answer. */
  readonly isLookedUp: boolean
  /** It is sent by itself when the network returns. */
  readonly isWaiting?: boolean
}

/** Whether to put the text back into the input, or to remove it from there because it has arrived after all. */
export function findDue(
  { entry, isFormer }: Delivery,
  { isThere, isLookedUp, isWaiting }: TalkFacts,
): 'give back' | 'take out' | undefined {
  const { state, text } = entry
  if (isFormer) return isUnderWay(entry) ? undefined : 'give back'
  if (state === 'returned') return isThere && isLookedUp ? 'take out' : undefined
  // it may have been answered long ago, so it must be looked up first
  const hasFailed = state === 'refused' || (state === 'undelivered' && isLookedUp && !isWaiting)
  return hasFailed && text && !isThere ? 'give back' : undefined
}

/**
 * Puts the text of an entry back into the input: before what was typed since, but after texts that were put back
 * earlier. Returns the entry, unless another page was faster. `all` must be in the order in which they were sent.
 */
export function giveBack(
  outbox: Pick<FeatureOutbox, 'take'>,
  input: StateHolder<string>,
  id: string,
  all: readonly Delivery[],
): OutboxEntry | undefined {
  const index = all.findIndex(({ entry }) => entry.id === id)
  const earlier = all.slice(0, index).filter(({ entry }) => entry.state === 'returned')
  const taken = outbox.take(id)
  if (taken?.text) {
    const texts = earlier.map(({ entry }) => entry.text)
    input.set((typed) => withReturned(typed, taken.text, texts))
  }
  return taken
}

/** Says why there is no answer. */
export const describeSilence = ({ isOffline }: OutboxEntry): string => (isOffline ? '手机没有连上网络' : '没有收到回应')
