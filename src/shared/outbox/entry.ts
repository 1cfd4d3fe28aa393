import type { JsonObject } from '@/core/json'

/** What leads from one to the next stands in `course.ts`. */
export type OutboxState =
  /** Its request runs. */
  | 'sending'
  /** No clear answer came. The service may have it: it must neither be sent as something new nor given back. */
  | 'doubtful'
  /** The service doesn't have it, or can't be asked. It waits for the user, and goes out again under the same id. */
  | 'undelivered'
  /** The service has said no: the words belong to the user again, who may have left the page. */
  | 'refused'
  /** The user has the words back. The id stays for the case that they are sent unchanged: a refusal can be wrong. */
  | 'returned'

/** What a feature hands over to be sent. */
export interface OutboxDraft {
  /** The conversation, archive or save that it belongs to; empty when there is none. */
  readonly place: string
  /** With the same key it is the same thing once more, not a second one. For a message its text will do. */
  readonly key: string
  /** The user's own words, when there are any to lose. */
  readonly text?: string
  /** Where it stands in a timeline, in milliseconds; now unless given. */
  readonly at?: number
  /** Whatever the look-up and the screen need. */
  readonly details?: JsonObject
}

export interface OutboxEntry extends Required<OutboxDraft> {
  /** Which feature's it is. */
  readonly kind: string
  /** The request id: the service pays and answers once for each. */
  readonly id: string
  /** Counts up with each thing that is said, whatever the clock tells: what was said first stands and goes out first. */
  readonly order: number
  readonly state: OutboxState
  /** What had come of an answer that broke off. */
  readonly partial?: string
  /** Why the service has said no, in its own words. */
  readonly reason?: string
  /** What ran under this id has come to a bad end, and the service may tell the same again: a repeat gets a new id. */
  readonly isEnded?: boolean
  /** The app was closed while its request ran: nobody has learned yet how that ended. */
  readonly isUnheard?: boolean
  /** It came back to the user because the phone has no network. */
  readonly isOffline?: boolean
  /** It was tried once, and the phone had no network all the while: the service can't have it. */
  readonly hasNeverLeft?: boolean
  /** When its request ended without a clear answer, in milliseconds: it may have been tried for long. */
  readonly lostAt?: number
  /** The tab that sent it. */
  readonly tab?: string
  /** The user has deleted it, though nobody knows whether it had arrived: the same once more must stay a repeat. */
  readonly isHidden?: boolean
  /** The words were given back, and have arrived after all. Until they are taken from the user again, the id stays. */
  readonly isFound?: boolean
}

/** The service may have it, and may still answer. */
export const isUnderWay = ({ state }: Pick<OutboxEntry, 'state'>): boolean =>
  state === 'sending' || state === 'doubtful'

/** What the service knows of an entry. Not being able to ask is a failure, not an answer. */
export type Finding =
  | 'answered'
  | 'working'
  | 'absent'
  /** The service speaks of one place at a time, and this isn't it. */
  | 'elsewhere'

export type Verdict = Pick<OutboxEntry, 'state' | 'partial' | 'reason' | 'isEnded' | 'hasNeverLeft'>

/** How one feature's entries are treated. */
export interface OutboxRules {
  /** What a failed request says. Only a clear "no" of the service is "refused". */
  judge(error: unknown): Verdict
  /** Without it the repeat under the same id is the way to find out. */
  lookUp?(entry: OutboxEntry): Promise<Finding>
  /** What has no words is forgotten when something else is sent there: repeated later, it would come at a wrong spot. */
  readonly forgetsOvertaken?: boolean
  /** What has failed stays in sight until the user deletes it, also when something else is sent there. */
  keepsFailed?(entry: OutboxEntry): boolean
  /** After a clear "no" the same thing once more gets a new id: the service may remember what it said to the old one. */
  readonly endsWithRefusal?: boolean
  /**
   * Nobody means it a second time by the same key: what this tab never heard of stays one and the same, also when another
   * tab has found out and cleared it up.
   */
  readonly isMeantOnce?: boolean
}
