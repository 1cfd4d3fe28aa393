import { easeIn, easeInOut, easeInOutCubic, easeOut, easeOutCubic, interval } from '@/ui/curves'

export const BRAND_MARK = 'assets/images/brand/tidewell-mark.png'

/** One moment of the logo's animation. Each value is between 0 and 1. */
export interface LogoAnimationState {
  readonly roofProgress: number
  readonly bubbleProgress: number
  /** the lines fade out while the brand mark appears */
  readonly strokeOpacity: number
  readonly glow: number
  readonly markOpacity: number
  readonly eyesIn: number
  readonly blink: number
}

export interface OpeningMoment {
  /** progress of the backdrop and the lights, from 0 to 1 */
  readonly reveal: number
  readonly logo: LogoAnimationState
  /** opacity of the small line at the bottom */
  readonly signature: number
}

/** The logo at the end of the animation. */
export const finishedLogo: LogoAnimationState = {
  roofProgress: 1,
  bubbleProgress: 1,
  strokeOpacity: 0,
  glow: 0,
  markOpacity: 1,
  eyesIn: 1,
  blink: 0,
}

function blinkAt(time: number) {
  if (time < 0.76 || time > 0.84) return 0
  const passed = (time - 0.76) / 0.08
  return passed < 0.4 ? easeIn(passed / 0.4) : 1 - easeOut((passed - 0.4) / 0.6)
}

/** Returns one moment of the animation. `time` runs from 0 to 1. */
export function openingAt(time: number): OpeningMoment {
  const settling = interval(time, 0.8, 1, easeInOut)
  return {
    reveal: interval(time, 0, 0.18, easeOut),
    logo: {
      roofProgress: interval(time, 0.04, 0.36, easeInOutCubic),
      bubbleProgress: interval(time, 0.2, 0.54, easeInOutCubic),
      strokeOpacity: 1 - interval(time, 0.56, 0.74, easeIn),
      glow: interval(time, 0.46, 0.72, easeOutCubic) * (1 - 0.35 * settling),
      markOpacity: interval(time, 0.54, 0.74, easeInOut),
      eyesIn: interval(time, 0.5, 0.62),
      blink: blinkAt(time),
    },
    signature: 0.36 * interval(time, 0.78, 0.96),
  }
}
