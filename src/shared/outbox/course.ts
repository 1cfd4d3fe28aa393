import type { Finding, OutboxEntry, OutboxRules, OutboxState, Verdict } from './entry'

/*
 * What becomes of an entry:
 *
 *   sending      answered → gone · refused → refused · lost or silent → doubtful · never left the phone → undelivered
 *   doubtful     the service is asked: it has answered → gone · it has nothing, or nobody can tell → undelivered
 *   undelivered  sent again → sending · taken → returned · had arrived after all → gone
 *   refused      sent again → sending · taken → returned, or gone where a repeat is something new
 *   returned     sent again → sending · had arrived after all → stays, with `isFound`
 *
 * What another tab is sending, or an app that has ended since, is doubtful here.
 */

/** After so long without a sign of life a request that runs is asked about. */
const SILENCE = 10_000
/** A request can reach the service after the app has given it up, but hardly later than this. */
export const STILL_TRAVELLING = 8000
/** Then the user decides: the id makes that safe, and nobody is locked out because the service can't be asked. */
const LONGEST_DOUBT = 30_000
/** The same for a service that goes on and on. */
const LONGEST_WORK = 600_000
/** The service is at work: for so long another reason to look is none to ask again. */
const JUST_HEARD = 2000
/** What has neither words nor a look-up may be meant as a new one after this time. */
const REMEMBERED = 86_400_000

/** An entry, and what this tab has seen of it. */
export interface Sent {
  readonly entry: OutboxEntry
  /** Its request, while that runs in this tab. */
  readonly line?: AbortController | undefined
  /** Since when it has been on its way, or in doubt. */
  readonly since: number
  /** When the request or the service last gave a sign of life, after that. */
  readonly heardAt?: number | undefined
  /** Until then "absent" doesn't count: the request may still be travelling. */
  readonly landsBy?: number
  /** It went to the user before anybody could tell: it is still looked up now and then. */
  readonly isUnsure?: boolean
  /** Sent by a tab that has ended: where the service can't be asked, waiting would tell nothing more. */
  readonly isAbandoned?: boolean
}

/** What happens to an entry. */
export type News = Readonly<
  | { what: 'sent'; entry: OutboxEntry; line: AbortController }
  /** The request gives a sign of life, before the whole answer. */
  | { what: 'heard'; line: AbortController }
  /** `neverLeft`: the phone had no network all the while. */
  | { what: 'failed'; line: AbortController; verdict: Verdict; lostAt: number; neverLeft?: boolean }
  /** The service was asked about `entry`, as it was then; `isOpening` when the user had just come to its place. */
  | { what: 'asked'; entry: OutboxEntry; askedAt: number; finding: Finding | undefined; isOpening?: boolean }
  /** The device holds it so: another tab has changed it, or an earlier app has left it. */
  | { what: 'read'; entry: OutboxEntry; isAbandoned: boolean }
  /** Time has passed; a page has taken the words; the user has deleted it; it was answered, or cleared up otherwise. */
  | { what: 'waited' | 'taken' | 'hidden' | 'settled' }
>
export type NewsOf<What> = Extract<News, { what: What }>

export interface Moment {
  readonly time: number
  readonly isOffline?: boolean
  readonly rules?: OutboxRules | undefined
}

/** The one step by which an entry goes on. Answers nothing when it is gone, and the same when nothing has changed. */
export function advance(sent: Sent | undefined, news: News, moment: Moment): Sent | undefined {
  const { time, isOffline, rules } = moment
  if (news.what === 'sent') return { entry: news.entry, line: news.line, since: time }
  if (news.what === 'read') return sent?.line ? sent : readAgain(sent, news, time)
  if (!sent) return undefined
  const { entry } = sent
  // it was given up meanwhile, or sent again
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

/** Where an answer had begun, nothing is travelling any more. */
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

/** When waiting alone changes something. */
export function dueAt({ entry, since, heardAt = since }: Sent, rules: OutboxRules | undefined): number {
  if (entry.state === 'doubtful') return Math.min(heardAt + LONGEST_DOUBT, since + LONGEST_WORK)
  return entry.state === 'sending' && rules?.lookUp ? heardAt + SILENCE : Number.POSITIVE_INFINITY
}

/** Whether only the service can tell how things stand. */
export const isOpenQuestion = ({ entry, isUnsure }: Sent, rules: OutboxRules | undefined): boolean =>
  (entry.state === 'doubtful' || isUnsure === true) && rules?.lookUp !== undefined

/** Whether the service is to be asked now; `isOpening` when the user has just come to its place. */
export function isToBeAsked(sent: Sent, rules: OutboxRules | undefined, time: number, isOpening: boolean): boolean {
  if (isOpening && sent.entry.state === 'undelivered') return rules?.lookUp !== undefined
  const isJustHeard = sent.heardAt !== undefined && time - sent.heardAt < JUST_HEARD
  return isOpenQuestion(sent, rules) && (isOpening || !isJustHeard)
}

/** Whether the words may go back to the user: not while the service may have them. */
export function isForUser({ entry, isAbandoned }: Sent, rules: OutboxRules | undefined): boolean {
  if (entry.state === 'doubtful') return isAbandoned === true && !rules?.lookUp
  return entry.state === 'refused' || entry.state === 'undelivered'
}

/** What is said now comes behind all others, also words that the user had back. What goes out again keeps its place. */
export function findOrder(known: OutboxEntry | undefined, all: readonly OutboxEntry[]): number {
  const isSaidNow = !known || known.state === 'refused' || known.state === 'returned'
  return isSaidNow ? 1 + Math.max(0, ...all.map(({ order }) => order)) : known.order
}

/** The same thing once more is a new one. */
export const needsNewId = ({ state, isEnded }: OutboxEntry, rules: OutboxRules | undefined): boolean =>
  state === 'refused' && (isEnded === true || rules?.endsWithRefusal === true)

/** Whether it is forgotten when something else is sent there. */
export function isOvertaken(entry: OutboxEntry, rules: OutboxRules): boolean {
  const { state, text } = entry
  if (rules.keepsFailed?.(entry)) return false
  return state === 'returned' || (!text && (state === 'refused' || rules.forgetsOvertaken === true))
}

/** Whether the device needn't hold it any longer. */
export const isForgotten = ({ text, at, state }: OutboxEntry, rules: OutboxRules | undefined): boolean =>
  !text && state !== 'sending' && Date.now() - at > REMEMBERED && !rules?.lookUp
