import type { Presentation } from './types'

interface Way {
  readonly ms: number
  /** The progress of the opening animation over time. */
  readonly easing: string
}

interface Motion {
  readonly forward: Way
  readonly reverse: Way
  /** Where the page comes from and goes to. */
  readonly away: Keyframe
  readonly here: Keyframe
  /** Where it moves while another page covers it. */
  readonly covered?: Keyframe
}

const EASE_OUT = 'cubic-bezier(0.215, 0.61, 0.355, 1)'
const EASE_IN = 'cubic-bezier(0.55, 0.055, 0.675, 0.19)'
const STILL = 'translateX(0)'

const motions: Record<Exclude<Presentation, 'instant'>, Motion> = {
  standard: {
    forward: { ms: 320, easing: EASE_OUT },
    reverse: { ms: 280, easing: EASE_IN },
    away: { transform: 'translateX(100%)', opacity: 0.6 },
    here: { transform: STILL, opacity: 1 },
    covered: { transform: 'translateX(-30%)' },
  },
  call: {
    forward: { ms: 140, easing: 'linear' },
    reverse: { ms: 120, easing: 'linear' },
    away: { opacity: 0 },
    here: { opacity: 1 },
  },
  guide: {
    forward: { ms: 300, easing: EASE_OUT },
    reverse: { ms: 300, easing: EASE_OUT },
    away: { transform: 'translateY(100%)' },
    here: { transform: 'translateY(0)' },
  },
  plain: {
    forward: { ms: 200, easing: 'linear' },
    reverse: { ms: 150, easing: 'linear' },
    away: { opacity: 0 },
    here: { opacity: 1 },
  },
  fade: {
    forward: { ms: 420, easing: 'cubic-bezier(0, 0, 0.58, 1)' },
    reverse: { ms: 420, easing: 'cubic-bezier(0, 0, 0.58, 1)' },
    away: { opacity: 0 },
    here: { opacity: 1 },
  },
}

/**
 * Plays the opening or closing animation of a page, and moves the page below with it. Undefined when nothing moves.
 * Closing is the opening animation played backwards, with its own timing.
 */
export function playMotion(
  page: { element: Element; presentation: Presentation },
  below: { element: Element; presentation: Presentation } | undefined,
  direction: 'forward' | 'reverse',
): Animation[] | undefined {
  if (page.presentation === 'instant' || matchMedia('(prefers-reduced-motion: reduce)').matches) return undefined
  const motion = motions[page.presentation]
  const timing = (way: Way): KeyframeAnimationOptions => ({
    duration: motion[direction].ms,
    easing: way.easing,
    direction: direction === 'forward' ? 'normal' : 'reverse',
    fill: 'both',
  })
  const move = page.element.animate([motion.away, motion.here], timing(motion[direction]))
  const { currentTime } = document.timeline
  // starts at the time of the tap, or the first frame, which also draws the new page, would delay it
  if (page.presentation === 'fade' && currentTime !== null) move.startTime = currentTime
  const moves = [move]
  const follows = below && below.presentation !== 'instant' ? motions[below.presentation] : undefined
  // under a page that fades away, the next page is already in its final position
  if (below && follows?.covered && page.presentation !== 'fade')
    moves.push(below.element.animate([{ transform: STILL }, follows.covered], timing(follows[direction])))
  return moves
}
