import { STILL_TRAVELLING } from './course'
import { isGivenUp, isRefusal, isTurnedAway } from './refusals'

/** A request without a clear answer, as a form stores it together with its text. */
export interface OpenRequest {
  readonly key: string
  readonly id: string
  /** When it was last sent, in milliseconds, or when it was given up. */
  readonly at: number
  /** When it was first sent, by the service's clock. Older versions of the app haven't stored this. */
  readonly since?: number | undefined
}

type RequestState =
  /** It was sent once: any answer counts. */
  | 'sent'
  /** It was sent again after a lost answer: a refusal may only concern the repeat. */
  | 'repeated'
  /** A repeat was refused: the next refusal counts. */
  | 'refused'
  /** It may still be on its way to the service: a gateway or the app gave up, or the app was closed. */
  | 'late'

export interface Attempt extends OpenRequest {
  readonly state: RequestState
}

/**
 * All changes of an open request: it is sent again, or a try has failed. Returns undefined when it is clear that
 * nothing was made.
 *
 *              answer lost   given up   turned away   clear "no"   sent again
 *   sent       sent          late       –             –            repeated
 *   repeated   repeated      late       repeated      refused      repeated
 *   refused    refused       late       refused       –            refused
 *   late                                                           repeated
 */
export function advanceAttempt<A extends Attempt>(
  attempt: A,
  news: { readonly what: 'again' } | { readonly what: 'failed'; readonly error: unknown },
  now: number,
): A | undefined {
  const { state } = attempt
  if (news.what === 'again') return { ...attempt, at: now, state: state === 'refused' ? state : 'repeated' }
  const { error } = news
  if (isGivenUp(error)) return { ...attempt, at: now, state: 'late' }
  if (!isRefusal(error)) return attempt
  if (state === 'sent') return undefined
  if (isTurnedAway(error)) return attempt
  return state === 'refused' ? undefined : { ...attempt, state: 'refused' }
}

/** Whether it may still reach the service. `Math.abs` is for phones whose clock was set back. */
export const isTravelling = ({ state, at }: Attempt, now: number): boolean =>
  state === 'late' && Math.abs(now - at) <= STILL_TRAVELLING
