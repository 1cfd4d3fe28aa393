import type { Finding, OutboxEntry, OutboxRules, OutboxState, Verdict } from './entry'

/*
 * How the state of an entry changes:
 *
 *   sending      answered → removed · refused → refused · lost or silent → doubtful · no network → undelivered
 *   doubtful     the service is asked: it has answered → removed · it has nothing, or can't be asked → undelivered
 *   undelivered  sent again → sending · text given back → returned · has arrived after all → removed
 *   refused      sent again → sending · text given back → returned, or removed if a repeat gets a new id
 *   returned     sent again → sending · has arrived after all → stays, with `isFound`
 *
 * An entry that another tab is sending is doubtful in this one, and so is one that was being sent when the app ended.
 */

/** After so long without any data, the service is asked about a running request. */
const SILENCE = 10_000
/** A request can reach the service after the app has given up, but hardly later than this. */
export const STILL_TRAVELLING = 8000
/** Then users may send it again, which the id makes safe. Otherwise they could do nothing while the service is down. */
const LONGEST_DOUBT = 30_000
/** The same for a service that says that it is still working. */
const LONGEST_WORK = 600_000
/** If the service has just said that it is working, it isn't asked again for so long. */
const JUST_HEARD = 2000
/** After this time an entry that has neither a text nor a `lookUp` is dropped, and a repeat counts as new. */
const REMEMBERED = 86_400_000

/** An entry, and what only this tab knows about it. */
export interface Sent {
  readonly entry: OutboxEntry
  /** Set while its request is running in this tab. */
  readonly line?: AbortController | undefined
  /** Since when it has been sending or doubtful. */
  readonly since: number
  /** When data of the answer last arrived, or when the service last said that it is working. */
  readonly heardAt?: number | undefined
  /** Until then "absent" doesn't count, because the request may still be on its way. */
  readonly landsBy?: number
  /** It was given to the user before the outcome was known, and is still looked up now and then. */
  readonly isUnsure?: boolean
  /** The tab that sent it is closed. Without a `lookUp`, waiting longer wouldn't show anything. */
  readonly isAbandoned?: boolean
}

/** What happens to an entry. */
export type News = Readonly<
  | { what: 'sent'; entry: OutboxEntry; line: AbortController }
  /** A part of the answer has arrived. */
  | { what: 'heard'; line: AbortController }
  /** `neverLeft`: the phone had no network the whole time. */
  | { what: 'failed'; line: AbortController; verdict: Verdict; lostAt: number; neverLeft?: boolean }
  /** The service was asked about `entry`. `isOpening` is set if the user had just opened its place. */
  | { what: 'asked'; entry: OutboxEntry; askedAt: number; finding: Finding | undefined; isOpening?: boolean }
  /** It was read from the device: another tab has changed it, or it is from before a restart. */
  | { what: 'read'; entry: OutboxEntry; isAbandoned: boolean }
  /** Time has passed; the text was given back; the user has deleted it; it was answered or has become unnecessary. */
  | { what: 'waited' | 'taken' | 'hidden' | 'settled' }
>
export type NewsOf<What> = Extract<News, { what: What }>

export interface Moment {
  readonly time: number
  readonly isOffline?: boolean
  readonly rules?: OutboxRules | undefined
}

/** All changes of an entry are made here. Returns undefined to remove it, and the same object if nothing changes. */
export function advance(sent: Sent | undefined, news: News, moment: Moment): Sent | undefined {
  const { time, isOffline, rules } = moment
  if (news.what === 'sent') return { entry: news.entry, line: news.line, since: time }
  if (news.what === 'read') return sent?.line ? sent : readAgain(sent, news, time)
  if (!sent) return undefined
  const { entry } = sent
  // the news are about an older attempt
  if ('line' in news && news.line !== sent.line) return sent
  switch (news.what) {
    case 'heard':
      return { ...(entry.state === 'sending' ? sent : become('sending', sent)), heardAt: time }
    case 'failed':
      return fail(sent, news, moment)
    case 'asked':
      return entry.state === news.entry.state && entry.at === news.entry.at ? learn(sent, news, moment) : sent
    case 'waited':
      if (time < dueAt(sent, rules)) return sent
      return entry.state === 'sending' ? doubt(sent, time) : giveToUser(sent, isOffline)
    case 'taken':
      if (!isForUser(sent, rules)) return sent
      return needsNewId(entry, rules) ? undefined : become('returned', sent)
    case 'hidden':
      return { ...sent, entry: { ...entry, isHidden: true } }
    case 'settled':
      return undefined
  }
}

const become = (state: OutboxState, sent: Sent): Sent => ({ ...sent, entry: { ...sent.entry, state } })

/** If an answer had begun, the request has arrived, so there is no need to wait until it lands. */
const doubt = ({ entry, line, heardAt }: Sent, time: number): Sent => ({
  entry: { ...entry, state: 'doubtful' },
  line,
  since: time,
  landsBy: heardAt === undefined ? time + STILL_TRAVELLING : time,
})

const giveToUser = ({ entry, since, landsBy }: Sent, isOffline = false): Sent => ({
  entry: { ...entry, state: 'undelivered', isOffline },
  since,
  landsBy,
  isUnsure: true,
})

function fail(sent: Sent, { verdict, lostAt, neverLeft }: NewsOf<'failed'>, { time, isOffline, rules }: Moment): Sent {
  const ended: Sent = { ...sent, entry: { ...sent.entry, ...verdict, lostAt }, line: undefined }
  if (verdict.state !== 'doubtful') return ended
  if (neverLeft || !rules?.lookUp) return giveToUser(ended, isOffline)
  return sent.entry.state === 'doubtful' ? ended : doubt(ended, time)
}

function learn(sent: Sent, { finding, askedAt, isOpening }: NewsOf<'asked'>, { time, isOffline }: Moment) {
  const { entry, landsBy = 0 } = sent
  const isDoubtful = entry.state === 'doubtful'
  const isOpened = entry.state === 'undelivered' && isOpening
  switch (finding) {
    case 'answered':
      return entry.state === 'returned' ? { ...sent, entry: { ...entry, isFound: true }, isUnsure: false } : undefined
    case 'working':
      if (isDoubtful) return { ...sent, heardAt: time }
      return isOpened ? doubt(sent, time) : sent
    case 'elsewhere':
      return { ...(isDoubtful ? giveToUser(sent) : sent), isUnsure: false }
    case 'absent':
      if (askedAt < landsBy) return sent
      return isDoubtful ? giveToUser(sent) : { ...sent, isUnsure: false }
    default:
      if (isDoubtful) return isOffline && askedAt >= landsBy ? giveToUser(sent, true) : sent
      return isOpened ? { ...sent, isUnsure: true } : sent
  }
}

function readAgain(sent: Sent | undefined, { entry, isAbandoned }: NewsOf<'read'>, time: number): Sent {
  const isUnheard = Date.now() - entry.at < REMEMBERED
  const read: OutboxEntry = entry.state === 'sending' ? { ...entry, state: 'doubtful', isUnheard } : entry
  const isKnown = sent?.entry.state === read.state || read.state === 'undelivered' || read.state === 'returned'
  return { ...((isKnown && sent) || doubt({ entry, since: time }, time)), entry: read, isAbandoned }
}

/** When the state changes just because time has passed. */
export function dueAt({ entry, since, heardAt = since }: Sent, rules: OutboxRules | undefined): number {
  if (entry.state === 'doubtful') return Math.min(heardAt + LONGEST_DOUBT, since + LONGEST_WORK)
  return entry.state === 'sending' && rules?.lookUp ? heardAt + SILENCE : Number.POSITIVE_INFINITY
}

/** Whether the service has to be asked what became of it. */
export const isOpenQuestion = ({ entry, isUnsure }: Sent, rules: OutboxRules | undefined): boolean =>
  (entry.state === 'doubtful' || isUnsure === true) && rules?.lookUp !== undefined

/** Whether to ask the service now. `isOpening` is set if the user has just opened its place. */
export function isToBeAsked(sent: Sent, rules: OutboxRules | undefined, time: number, isOpening: boolean): boolean {
  if (isOpening && sent.entry.state === 'undelivered') return rules?.lookUp !== undefined
  const isJustHeard = sent.heardAt !== undefined && time - sent.heardAt < JUST_HEARD
  return isOpenQuestion(sent, rules) && (isOpening || !isJustHeard)
}

/** Whether the text may go back to the user. It may not while the service may have it. */
export function isForUser({ entry, isAbandoned }: Sent, rules: OutboxRules | undefined): boolean {
  if (entry.state === 'doubtful') return isAbandoned === true && !rules?.lookUp
  return entry.state === 'refused' || entry.state === 'undelivered'
}

/** New entries come last, also texts that were given back and are sent again. Other repeats keep their position. */
export function findOrder(known: OutboxEntry | undefined, all: readonly OutboxEntry[]): number {
  const isSaidNow = !known || known.state === 'refused' || known.state === 'returned'
  return isSaidNow ? 1 + Math.max(0, ...all.map(({ order }) => order)) : known.order
}

/** Whether a repeat is something new. */
export const needsNewId = ({ state, isEnded }: OutboxEntry, rules: OutboxRules | undefined): boolean =>
  state === 'refused' && (isEnded === true || rules?.endsWithRefusal === true)

/** Whether it is dropped when something else is sent to the same place. */
export function isOvertaken(entry: OutboxEntry, rules: OutboxRules): boolean {
  const { state, text } = entry
  if (rules.keepsFailed?.(entry)) return false
  return state === 'returned' || (!text && (state === 'refused' || rules.forgetsOvertaken === true))
}

/** Whether it no longer has to be stored. */
export const isForgotten = ({ text, at, state }: OutboxEntry, rules: OutboxRules | undefined): boolean =>
  !text && state !== 'sending' && Date.now() - at > REMEMBERED && !rules?.lookUp
