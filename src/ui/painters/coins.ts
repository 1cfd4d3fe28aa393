import { clamp, fillCircle, type Painter } from './painter'

export interface CoinParticle {
  /** launch velocity in pixels for a unit of flight time; negative is upwards */
  readonly dx: number
  readonly dy: number
  readonly size: number
  /** how fast it flips */
  readonly spin: number
  /** its start, as a fraction of the whole animation */
  readonly delay: number
}

/** Throws a coin upwards, up to 49° off the vertical. */
export function makeCoin(random: () => number = Math.random): CoinParticle {
  const angle = (random() - 0.5) * 1.7 - Math.PI / 2
  const speed = 130 + 190 * random()
  return {
    dx: Math.cos(angle) * speed,
    dy: Math.sin(angle) * speed,
    size: 7 + 7 * random(),
    spin: (random() - 0.5) * 9,
    delay: 0.16 * random(),
  }
}

/** Gold coins thrown from the upper middle; they flip, fall back and fade. */
export const CoinBurstPainter: Painter<{ coins: readonly CoinParticle[]; progress: number }> = (
  canvas,
  { width, height },
  { coins, progress },
) => {
  if (progress <= 0) return
  for (const coin of coins) {
    const time = clamp((progress - coin.delay) / (1 - coin.delay), 0, 1)
    if (time === 0) continue
    const opacity = time < 0.65 ? 1 : clamp(1 - (time - 0.65) / 0.35, 0, 1)
    // a coin seen from its edge still has a thickness
    const flip = clamp(Math.abs(Math.cos(time * coin.spin * Math.PI)), 0.18, 1)
    const flight = 1.1 * time
    canvas.save()
    canvas.translate(width / 2 + coin.dx * flight, 0.42 * height + coin.dy * flight + 310 * flight ** 2)
    canvas.scale(flip, 1)
    canvas.globalAlpha = opacity
    canvas.fillStyle = '#E8C87E'
    fillCircle(canvas, 0, 0, coin.size / 2)
    canvas.globalAlpha = 0.75 * opacity
    canvas.fillStyle = '#FFF3D6'
    fillCircle(canvas, 0, 0, coin.size / 5)
    canvas.restore()
  }
}
