import type { StateHolder } from '@/core/holders'
import { type FeatureOutbox, isUnderWay, type OutboxEntry } from '@/shared/outbox'
import { withReturned } from './returnedWords'

/** Something that was sent from here, until the talk shows what came of it. */
export interface Delivery {
  readonly entry: OutboxEntry
  /** How far this talk has brought it; nothing when it was sent before the talk opened, or in another tab. */
  readonly progress?: 'sent' | 'delivered' | 'settled'
  /** The service has answered, but not to this talk: a load has to bring it, and may be doing so. */
  readonly answer?: 'unread' | 'loading'
  /** Said in a conversation that has since been cleared, or given way to another one. */
  readonly isFormer?: boolean
}

/**
 * What has left the outbox without a word to this talk was answered elsewhere: it stays in sight until that is read.
 * Answers all in the order in which they were said.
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

/** Notes that a load is to bring what was answered elsewhere, or that it couldn't. */
export const markAnswers = (all: readonly Delivery[], answer: Delivery['answer']): readonly Delivery[] =>
  all.map((one) => (one.answer ? { ...one, answer } : one))

interface TalkFacts {
  /** The service has the words. */
  readonly isThere: boolean
  /** It was asked about everything that was left open here. */
  readonly isLookedUp: boolean
  /** They go out by themselves as soon as there is a network. */
  readonly isWaiting?: boolean
}

/** What is due in the input: the words go back there, or leave it again as they had arrived after all. */
export function findDue(
  { entry, isFormer }: Delivery,
  { isThere, isLookedUp, isWaiting }: TalkFacts,
): 'give back' | 'take out' | undefined {
  const { state, text } = entry
  if (isFormer) return isUnderWay(entry) ? undefined : 'give back'
  if (state === 'returned') return isThere && isLookedUp ? 'take out' : undefined
  // what seems undelivered may have been answered long ago
  const hasFailed = state === 'refused' || (state === 'undelivered' && isLookedUp && !isWaiting)
  return hasFailed && text && !isThere ? 'give back' : undefined
}

/**
 * Words that didn't go out stand in front of what was typed since, but behind those that came back before. Answers the
 * entry, unless another page was faster. `all` in the order in which they were said.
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

/** Why nobody has answered. */
export const describeSilence = ({ isOffline }: OutboxEntry): string => (isOffline ? '手机没有连上网络' : '没有收到回应')
