import { areAgentsSpeaking, countStatements, isCaseOver, type MindCaseSession } from './mindCase'

/*
 * The part of a running game that the service doesn't know.
 *
 * The agents speak one after the other. The app has to request each statement:
 *
 *   speaking   a request fails, or two successive answers contain nothing new → silent
 *   silent     the user continues, or a new statement arrives anyway → speaking
 *
 * The user votes last, and then sees all votes one by one:
 *
 *   open       the user votes → sealed
 *   sealed     the game is over → turning · the vote is refused → open
 *   turning    the user has seen all votes → open
 */

/** After this number of answers without a new statement, the user is asked to continue. */
const TOO_SILENT = 2

export interface Course {
  /** The game as it was loaded last. */
  readonly session: MindCaseSession | undefined
  /** The number of successive answers without a new statement. */
  readonly silences: number
  /** The page only shows the votes while this is "open". */
  readonly votes: 'open' | 'sealed' | 'turning'
  /** The user has abandoned the game and is leaving the page, so they aren't told anything more. */
  readonly isLeaving: boolean
}

export const START: Course = { session: undefined, silences: 0, votes: 'open', isLeaving: false }

export type News = Readonly<
  | { what: 'loaded'; session: MindCaseSession }
  /** The service has answered the request for the next statement after `before`. */
  | { what: 'heard'; before: MindCaseSession }
  /** This request has failed, or the game couldn't be loaded. */
  | { what: 'interrupted' }
  /**
   * The user continues the statements, votes, gets the answer to the vote, has seen all votes, or abandons the game.
   */
  | { what: 'continued' | 'voting' | 'voted' | 'turned' | 'leaving' }
>

/** What has to be done after a step. */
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

/** Whether the agents have stopped speaking. The user then decides when they continue. */
export const isSilent = ({ silences }: Course): boolean => silences >= TOO_SILENT

/** Returns how to get the next statement: by asking for it, or by looking whether it has been written. */
export function findNextDeed(course: Course): 'ask' | 'look' | undefined {
  const { session, isLeaving } = course
  if (!session || !areAgentsSpeaking(session) || isLeaving || isSilent(course)) return undefined
  return session.isPending ? 'look' : 'ask'
}

export const isEndToTell = ({ session, isLeaving }: Course): boolean =>
  session !== undefined && isCaseOver(session) && !isLeaving
