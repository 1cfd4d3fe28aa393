import { areAgentsSpeaking, countStatements, isCaseOver, type MindCaseSession } from './mindCase'

/*
 * What the service doesn't know of a game that is being played here.
 *
 * The agents speak one after the other, each when the service is asked for the next statement:
 *
 *   speaking   no answer, or nothing new twice in a row → silent
 *   silent     the user says when to go on, or somebody has spoken after all → speaking
 *
 * The user's vote is the last one:
 *
 *   open       the user votes → sealed
 *   sealed     the game is over → turning · refused → open
 *   turning    the user has seen each vote turned → open
 */

/** So many answers in a row that bring no new statement, and the user is asked. */
const TOO_SILENT = 2

export interface Course {
  /** As the user sees it. */
  readonly session: MindCaseSession | undefined
  /** Answers in a row without a new statement. */
  readonly silences: number
  /** Only open votes are read on the table. */
  readonly votes: 'open' | 'sealed' | 'turning'
  /** The user has given up and is on their way out: they hear of nothing any more. */
  readonly isLeaving: boolean
}

export const START: Course = { session: undefined, silences: 0, votes: 'open', isLeaving: false }

export type News = Readonly<
  | { what: 'loaded'; session: MindCaseSession }
  /** The service has answered the request for the next statement after `before`. */
  | { what: 'heard'; before: MindCaseSession }
  /** It hasn't, or nobody knows whether an agent is still writing. */
  | { what: 'interrupted' }
  /** The user wants to hear more; they vote; their vote was answered or refused; they have seen all votes; they give up. */
  | { what: 'continued' | 'voting' | 'voted' | 'turned' | 'leaving' }
>

/** What is to be done after a step. */
export type Deed = 'soundStatement' | 'soundEnd' | 'tellEnd' | 'dropStatement' | 'askToGoOn'

export function advance(course: Course, news: News): readonly [Course, ...Deed[]] {
  const { session, silences, votes } = course
  switch (news.what) {
    case 'loaded':
      return see(course, news.session)
    case 'heard': {
      if (!session || !areAgentsSpeaking(session) || hasNewStatement(session, news.before)) return [course]
      const now = { ...course, silences: silences + 1 }
      return isSilent(now) ? [now, 'askToGoOn'] : [now]
    }
    case 'interrupted':
      return [session && areAgentsSpeaking(session) ? { ...course, silences: TOO_SILENT } : course]
    case 'continued':
      return [{ ...course, silences: 0 }]
    case 'voting':
      return [{ ...course, votes: 'sealed' }]
    case 'voted':
      return [votes === 'sealed' ? { ...course, votes: 'open' } : course]
    case 'turned':
      return [{ ...course, votes: 'open' }]
    case 'leaving':
      return [{ ...course, isLeaving: true }]
  }
}

function see(course: Course, session: MindCaseSession): readonly [Course, ...Deed[]] {
  const { session: before, isLeaving } = course
  const isNews = hasNewStatement(session, before)
  const now = { ...course, session, silences: isNews || !areAgentsSpeaking(session) ? 0 : course.silences }
  if (isCaseOver(session) && !(before && isCaseOver(before))) {
    const ended: Course = { ...now, votes: course.votes === 'sealed' ? 'turning' : 'open' }
    return isLeaving ? [ended, 'dropStatement'] : [ended, 'dropStatement', 'soundEnd', 'tellEnd']
  }
  return before && isNews ? [now, 'soundStatement'] : [now]
}

const hasNewStatement = (now: MindCaseSession, before: MindCaseSession | undefined): boolean =>
  !before || countStatements(now) > countStatements(before)

/** The agents have stopped, and the user says when to go on. */
export const isSilent = ({ silences }: Course): boolean => silences >= TOO_SILENT

/** What brings the next statement: asking for it, or looking whether it is written. */
export function findNextDeed(course: Course): 'ask' | 'look' | undefined {
  const { session, isLeaving } = course
  if (!session || !areAgentsSpeaking(session) || isLeaving || isSilent(course)) return undefined
  return session.isPending ? 'look' : 'ask'
}

export const isEndToTell = ({ session, isLeaving }: Course): boolean =>
  session !== undefined && isCaseOver(session) && !isLeaving
