/** Maps elapsed time to progress, both from 0 to 1. */
export type Curve = (time: number) => number

const linear: Curve = (time) => time

/** The same curve as CSS's cubic-bezier(), for values that are computed frame by frame. */
function cubicBezier(x1: number, y1: number, x2: number, y2: number): Curve {
  const at = (p1: number, p2: number, t: number) => 3 * (1 - t) ** 2 * t * p1 + 3 * (1 - t) * t ** 2 * p2 + t ** 3
  return (time) => {
    if (time <= 0 || time >= 1) return time <= 0 ? 0 : 1
    let [low, high] = [0, 1]
    // x only grows with t: 20 halvings bring it closer than a pixel can show
    for (let step = 0; step < 20; step++) {
      const middle = (low + high) / 2
      if (at(x1, x2, middle) < time) low = middle
      else high = middle
    }
    return at(y1, y2, low)
  }
}

export const easeIn = cubicBezier(0.42, 0, 1, 1)
export const easeOut = cubicBezier(0, 0, 0.58, 1)
export const easeInOut = cubicBezier(0.42, 0, 0.58, 1)
export const easeOutCubic = cubicBezier(0.215, 0.61, 0.355, 1)
export const easeInOutCubic = cubicBezier(0.645, 0.045, 0.355, 1)
export const easeOutBack = cubicBezier(0.175, 0.885, 0.32, 1.275)

/** The progress of one part of an animation, which runs from `begin` to `end`: 0 before it, 1 after it. */
export const interval = (time: number, begin: number, end: number, curve: Curve = linear) =>
  curve(Math.min(Math.max((time - begin) / (end - begin), 0), 1))
