import { clamp, type Painter } from './painter'
import { seededRandom } from './seededRandom'

const PALETTE = ['#FFB35C', '#FF7AA8', '#B896E3', '#5FD0B5', '#8FA8FF']

/** Fourteen pieces that fall, sway, turn and fade; every third one has the accent color. */
export const ConfettiPainter: Painter<{ progress: number; accentColor: string }> = (
  canvas,
  { width, height },
  { progress, accentColor },
) => {
  if (progress >= 1) return
  // the same seed for each frame, so that every piece keeps its path
  const random = seededRandom(7)
  for (let piece = 0; piece < 14; piece++) {
    const place = random()
    const delay = 0.35 * random()
    const fallen = clamp((progress - delay) / (1 - delay), 0, 1)
    if (fallen <= 0) continue
    canvas.save()
    canvas.translate(place * width + 18 * Math.sin(3 * Math.PI * fallen + piece), 0.75 * height * fallen - 20)
    canvas.rotate(4 * Math.PI * fallen + piece)
    canvas.globalAlpha = 1 - fallen
    canvas.fillStyle = piece % 3 === 0 ? accentColor : (PALETTE[piece % 5] ?? accentColor)
    canvas.beginPath()
    canvas.roundRect(-4, -2.5, 8, 5, 1.5)
    canvas.fill()
    canvas.restore()
  }
}
