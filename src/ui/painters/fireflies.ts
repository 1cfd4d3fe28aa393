import { clamp, fillCircle, type Painter, TURN, withOpacity, wrap } from './painter'
import { seededRandom } from './seededRandom'

export interface FireflyParticle {
  /** place in the area, 0 to 1 */
  readonly x: number
  readonly y: number
  readonly radius: number
  /** area heights that it rises in one unit of time */
  readonly speed: number
  /** swing to the sides, as a part of the area's width */
  readonly sway: number
  readonly phase: number
  readonly twinkleCycles: number
  readonly warm: boolean
}

export interface Box {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

export interface FireflyFieldInputs {
  /** Let it rise beyond 1: starting again at 0 would make the lights jump. */
  time: number
  intensity: number
  /** the area of the lights, as fractions of the canvas */
  area: Box
  /** a place that stays dark, in pixels */
  exclusion?: Box
  particles: readonly FireflyParticle[]
}

const fields = new Map<string, readonly FireflyParticle[]>()

/** The same count and seed always give the same lights, which are cached. */
export function buildFireflyParticles(count = 26, seed = 7): readonly FireflyParticle[] {
  const key = `${count}:${seed}`
  let particles = fields.get(key)
  if (!particles) {
    const next = seededRandom(seed)
    particles = Array.from({ length: count }, () => ({
      x: next(),
      y: next(),
      radius: 0.8 + 1.8 * next(),
      speed: 0.25 + 0.55 * next(),
      sway: 0.004 + 0.014 * next(),
      phase: next(),
      twinkleCycles: 1 + Math.floor(3 * next()),
      warm: next() < 0.7,
    }))
    fields.set(key, particles)
  }
  return particles
}

/** 0 inside the excluded box, 1 from a quarter of its shorter side away. */
export function exclusionFade(x: number, y: number, exclusion?: Box): number {
  if (!exclusion) return 1
  const { left, top, right, bottom } = exclusion
  const distance = Math.hypot(Math.max(0, left - x, x - right), Math.max(0, top - y, y - bottom))
  return clamp(distance / (0.25 * Math.min(right - left, bottom - top)), 0, 1)
}

/** The opacity of a disc of 2.6 radii, blurred by 2 radii, from its centre to a distance of 8 radii. */
const HALO = [0.57, 0.526, 0.413, 0.273, 0.15, 0.068, 0.025, 0.007, 0]

function haloOf(canvas: CanvasRenderingContext2D, color: string) {
  const halo = canvas.createRadialGradient(0, 0, 0, 0, 0, 8)
  HALO.forEach((strength, at) => {
    halo.addColorStop(at / (HALO.length - 1), withOpacity(color, strength))
  })
  return { color, halo }
}

/** Small warm lights that rise, sway and twinkle. */
export const FireflyFieldPainter: Painter<FireflyFieldInputs> = (canvas, { width, height }, inputs) => {
  const { time, intensity, area, exclusion, particles } = inputs
  if (intensity <= 0) return
  const warm = haloOf(canvas, '#FFD58E')
  const pale = haloOf(canvas, '#FFF4DE')
  const areaWidth = (area.right - area.left) * width
  const areaHeight = (area.bottom - area.top) * height
  for (const light of particles) {
    const risen = wrap(light.y - time * light.speed, 1)
    const edge = clamp(Math.min(risen, 1 - risen), 0, 0.15) / 0.15
    const x = area.left * width + (light.x + Math.sin((time + light.phase) * TURN) * light.sway) * areaWidth
    const y = area.top * height + risen * areaHeight
    const twinkle = (Math.sin((time * light.twinkleCycles + light.phase) * TURN) * 0.5 + 0.5) * 0.65 + 0.35
    const strength = clamp(intensity * edge * twinkle * exclusionFade(x, y, exclusion), 0, 1)
    if (strength <= 0.01) continue
    const { color, halo } = light.warm ? warm : pale
    canvas.save()
    canvas.translate(x, y)
    canvas.scale(light.radius, light.radius)
    canvas.globalAlpha = 0.18 * strength
    canvas.fillStyle = halo
    canvas.fillRect(-8, -8, 16, 16)
    canvas.globalAlpha = 0.9 * strength
    canvas.fillStyle = color
    fillCircle(canvas, 0, 0, 0.7)
    canvas.restore()
  }
}
