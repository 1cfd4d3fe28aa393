import { hasCode } from '@/core/api'
import { STILL_TRAVELLING } from './course'
import { isRefusal, isTurnedAway } from './refusals'

/** What went out and has no clear answer yet, as a form keeps it beside its words. */
export interface OpenRequest {
  readonly key: string
  readonly id: string
  /** When, in milliseconds, or since when a gateway has given it up. */
  readonly at: number
}

type RequestState =
  /** It went out once: whatever the service says to it counts. */
  | 'sent'
  /** It went out again, as nobody knows what became of the first try: a "no" may be meant for the repeat alone. */
  | 'repeated'
  /** A repeat was refused: the next "no" is meant for the thing itself. */
  | 'refused'
  /** It may still be on its way to the service: a gateway has lost patience, or the app has ended since. */
  | 'late'

export interface Attempt extends OpenRequest {
  readonly state: RequestState
}

/**
 * The one step by which an open request goes on: it goes out again, or a try has failed. Answers nothing when it is clear
 * that nothing was made.
 *
 *              answer lost   gateway gave up   turned away   clear "no"   goes out again
 *   sent       sent          late              –             –            repeated
 *   repeated   repeated      late              repeated      refused      repeated
 *   refused    refused       late              refused       –            refused
 *   late                                                                  repeated
 */
export function advanceAttempt<A extends Attempt>(
  attempt: A,
  news: { readonly what: 'again' } | { readonly what: 'failed'; readonly error: unknown },
  now: number,
): A | undefined {
  const { state } = attempt
  if (news.what === 'again') return { ...attempt, at: now, state: state === 'refused' ? state : 'repeated' }
  const { error } = news
  if (hasCode(error, 504)) return { ...attempt, at: now, state: 'late' }
  if (!isRefusal(error)) return attempt
  if (state === 'sent') return undefined
  if (isTurnedAway(error)) return attempt
  return state === 'refused' ? undefined : { ...attempt, state: 'refused' }
}

/** Then it may reach the service later, though it isn't there now. A phone's clock that was put back keeps nobody waiting. */
export const isTravelling = ({ state, at }: Attempt, now: number): boolean =>
  state === 'late' && Math.abs(now - at) <= STILL_TRAVELLING
