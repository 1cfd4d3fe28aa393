import type { JsonObject } from '@/core/json'

/** `course.ts` decides when an entry changes its state. */
export type OutboxState =
  /** The request is running. */
  | 'sending'
  /** There was no clear answer, so the service may have it. It must neither be sent as something new nor given back. */
  | 'doubtful'
  /** The service doesn't have it, or can't be asked. The user can send it again, with the same id. */
  | 'undelivered'
  /** The service has refused it. The text goes back to the user, who may have left the page. */
  | 'refused'
  /** The user has the text back. If it is sent again unchanged, it gets the same id, because a refusal can be wrong. */
  | 'returned'

/** What a feature sends. */
export interface OutboxDraft {
  /** The conversation, archive or save that it belongs to; empty if there is none. */
  readonly place: string
  /** A draft with the same key is a repeat, not a second one. For a message this can be its text. */
  readonly key: string
  /** Text that the user has written and that must not get lost. */
  readonly text?: string
  /** Its position in a timeline, in milliseconds; by default now. */
  readonly at?: number
  /** Data for `lookUp` and for the screen. */
  readonly details?: JsonObject
}

export interface OutboxEntry extends Required<OutboxDraft> {
  /** The name that the feature has given to `outboxFor`. */
  readonly kind: string
  /** The request id. For each id the service charges and answers only once. */
  readonly id: string
  /** Increases with each entry, even if the clock was changed. Entries are shown and sent in this order. */
  readonly order: number
  readonly state: OutboxState
  /** The beginning of an answer that broke off. */
  readonly partial?: string
  /** The reason for a refusal, in the words of the service. */
  readonly reason?: string
  /** Its work has failed at the service, which may give the same answer to this id again: a repeat gets a new id. */
  readonly isEnded?: boolean
  /** The app was closed while the request was running, so the user doesn't know yet how it ended. */
  readonly isUnheard?: boolean
  /** It was given back because the phone has no network. */
  readonly isOffline?: boolean
  /** It was tried only once, without a network: the service can't have it. */
  readonly hasNeverLeft?: boolean
  /** When the request ended without a clear answer, in milliseconds. This may be long after `at`. */
  readonly lostAt?: number
  /** The tab that sent it. */
  readonly tab?: string
  /** The user has deleted it before it was clear whether it had arrived. It is kept, so that a repeat is recognized. */
  readonly isHidden?: boolean
  /** The text was given back, but has arrived after all. It is kept until the text is removed from the input. */
  readonly isFound?: boolean
}

/** The service may have it, and may still answer. */
export const isUnderWay = ({ state }: Pick<OutboxEntry, 'state'>): boolean =>
  state === 'sending' || state === 'doubtful'

/** What the service knows of an entry. If it can't be asked, `lookUp` fails. */
export type Finding =
  | 'answered'
  | 'working'
  | 'absent'
  /** The service only has information about one place at a time, and this is another one. */
  | 'elsewhere'

export type Verdict = Pick<OutboxEntry, 'state' | 'partial' | 'reason' | 'isEnded' | 'hasNeverLeft'>

/** How one feature's entries are treated. */
export interface OutboxRules {
  /** The state after a failed request. Only a clear "no" of the service is "refused". */
  judge(error: unknown): Verdict
  /** Asks the service about an entry. Without this, only a repeat with the same id shows what became of it. */
  lookUp?(entry: OutboxEntry): Promise<Finding>
  /** Entries without a text are dropped when something else is sent to their place: a repeat would come too late. */
  readonly forgetsOvertaken?: boolean
  /** True for failed entries that stay visible until the user deletes them, even if something else is sent there. */
  keepsFailed?(entry: OutboxEntry): boolean
  /** After a refusal a repeat gets a new id, because the service may remember its answer to the old one. */
  readonly endsWithRefusal?: boolean
  /**
   * Nobody orders the same key twice on purpose. If this tab has lost an answer, its next try keeps the id, even if
   * another tab has already found out the result and removed the entry.
   */
  readonly isMeantOnce?: boolean
}
