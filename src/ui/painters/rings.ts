/*
 * Draws two kinds of ring around an avatar, both coloured by conic gradients. One is a still frame
 * whose colors are looked up by key, the other a pair of arcs placed by a progress value. Neither
 * painter keeps state between frames.
 */
import { fillCircle, type Painter, TURN, withOpacity } from './painter'

const FRAME_COLORS: Record<string, readonly [string, string]> = {
  strawberry_ribbon: ['#FF8FBC', '#FFD9E7'],
  cloud_starlight: ['#91CAFF', '#F7FBFF'],
  sakura_pearl: ['#FFA8C8', '#FFE8F1'],
  candy_neon: ['#A38CFF', '#7BE8FF'],
  moon_ribbon: ['#CED6FF', '#FFD9F1'],
  ocean_soda: ['#63D8E5', '#B8F4FF'],
  cat_paw_milk: ['#FFA7C9', '#FFF0F5'],
  crystal_butterfly: ['#80CFFF', '#F1FBFF'],
  celestial_lace: ['#9EBFFF', '#FFFFFF'],
  cherry_soda: ['#FF718F', '#FFDDEA'],
  winter_bell: ['#93C9F4', '#F8FCFF'],
  velvet_crown: ['#8795AD', '#EAF1F7'],
  cyber_heart: ['#FF7DBB', '#70E4F4'],
  lucky_clover: ['#4FD19B', '#F0FFF7'],
  title_daily_champion: ['#A9D8FF', '#FFFFFF'],
  title_daily_runner_up: ['#B7C8FF', '#F9FCFF'],
  title_daily_third_place: ['#89D9F2', '#F3FCFF'],
  title_recharge_champion: ['#B7DFFF', '#FFF1C7'],
  title_recharge_runner_up: ['#9FC7FF', '#FFFFFF'],
  title_recharge_third_place: ['#B2D8FF', '#FFF6E8'],
}

/** An avatar frame that has no picture: a ring with six pearls in the frame's two colors. */
export const AvatarFrameRingPainter: Painter<{ frameKey: string }> = (canvas, { width, height }, { frameKey }) => {
  // A plain lookup would also find inherited names such as "constructor", so only own keys count;
  // others get the violet default.
  const known = Object.hasOwn(FRAME_COLORS, frameKey) ? FRAME_COLORS[frameKey] : undefined
  const [band, pearl] = known ?? ['#B69AFF', '#F0E9FF']
  const side = Math.min(width, height)
  const radius = 0.405 * side
  // The gradient, the ring and the pearls below all use the centre as their origin.
  canvas.translate(width / 2, height / 2)
  const sweep = canvas.createConicGradient(0, 0, 0)
  sweep.addColorStop(0, band)
  sweep.addColorStop(0.5, pearl)
  // Ending on the first color avoids a visible seam where the gradient closes.
  sweep.addColorStop(1, band)
  canvas.strokeStyle = sweep
  canvas.lineWidth = 0.075 * side
  canvas.beginPath()
  canvas.arc(0, 0, radius, 0, TURN)
  canvas.stroke()
  canvas.fillStyle = pearl
  // Angles in radians, clockwise from the right. With a side of 100 the band is 7.5 wide and a
  // pearl 6.4, so pearls stay within it.
  for (const angle of [-1.45, -0.72, 0.1, 0.88, 1.66, 2.42])
    fillCircle(canvas, radius * Math.cos(angle), radius * Math.sin(angle), 0.032 * side)
}

/** Two arcs that circle an avatar in opposite directions and fade out at their ends. */
export const OrbitArcsPainter: Painter<{ progress: number }> = (canvas, { width, height }, { progress }) => {
  // At progress 0.5 the first arc starts at π, and the second has gone back from π to 0.3π.
  const turned = progress * TURN
  const arcs = [
    { color: '#7C5CFF', start: turned, sweep: 0.9 * Math.PI },
    { color: '#FF7EA6', start: Math.PI - 0.7 * turned, sweep: 0.55 * Math.PI },
  ]
  canvas.lineWidth = 2
  canvas.lineCap = 'round'
  for (const { color, start, sweep } of arcs) {
    // The gradient starts at the arc's own start, so the fade turns with it. The first arc covers
    // 0.45 of a turn and is strongest at 0.225.
    const shade = canvas.createConicGradient(start, width / 2, height / 2)
    const end = sweep / TURN
    shade.addColorStop(0, withOpacity(color, 0))
    shade.addColorStop(end / 2, color)
    shade.addColorStop(end, withOpacity(color, 0))
    canvas.strokeStyle = shade
    canvas.beginPath()
    canvas.arc(width / 2, height / 2, width / 2 - 4, start, start + sweep)
    canvas.stroke()
  }
}
