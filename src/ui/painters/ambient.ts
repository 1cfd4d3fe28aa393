import { clamp, fillCircle, type Painter, TURN, wrap } from './painter'

type Phase = { phase: number }

/** Three teal rings spread from a point while two gold lines close in on it. */
export const RippleRingsPainter: Painter<Phase> = (canvas, { width, height }, { phase }) => {
  if (phase >= 1) return
  const strength = clamp(Math.sin(Math.PI * phase), 0, 1)
  const middle = 0.42 * height
  canvas.globalAlpha = 0.28 * strength
  canvas.strokeStyle = '#58D7C2'
  canvas.lineWidth = 1.2
  for (let ring = 0; ring < 3; ring++) {
    canvas.beginPath()
    canvas.arc(width / 2, middle, 28 + 120 * phase + 20 * ring, 0, TURN)
    canvas.stroke()
  }
  canvas.globalAlpha = 0.2 * strength
  canvas.strokeStyle = '#E8C477'
  canvas.lineWidth = 1
  canvas.beginPath()
  canvas.moveTo(0.12 * width, middle)
  canvas.lineTo((0.35 + 0.12 * phase) * width, middle)
  canvas.moveTo((0.65 - 0.12 * phase) * width, middle)
  canvas.lineTo(0.88 * width, middle)
  canvas.stroke()
}

/** 22 faint blue and violet motes that drift upwards. The phase counts seconds, roughly: 18 to 38 pixels each. */
export const DriftingMotesPainter: Painter<Phase> = (canvas, { width, height }, { phase }) => {
  for (let mote = 0; mote < 22; mote++) {
    const angle = 37.17 * mote
    const speed = 18 + 5 * (mote % 5)
    const x = (width * (Math.sin(angle) + 1)) / 2
    const y = wrap((height * (Math.cos(1.31 * angle) + 1)) / 2 - phase * speed, height)
    canvas.globalAlpha = 0.07 + 0.018 * (mote % 4)
    canvas.fillStyle = mote % 2 === 1 ? '#79D9EF' : '#BD82F3'
    fillCircle(canvas, x, y, 0.8 + 0.45 * (mote % 3))
  }
}

/** Nine faint tiles that fall and turn; the picture repeats every 2 units of phase. */
export const DriftingTilesPainter: Painter<Phase> = (canvas, { width, height }, { phase }) => {
  canvas.globalAlpha = 0.12
  for (let tile = 0; tile < 9; tile++) {
    const fallen = wrap(phase + 0.13 * tile, 2)
    canvas.save()
    canvas.translate(width * (wrap(0.097 * tile, 0.76) + 0.12), fallen * (height + 80) - 40)
    canvas.rotate(0.8 * (fallen + tile))
    canvas.fillStyle = tile % 2 === 1 ? '#BD82F3' : '#FF6B82'
    canvas.beginPath()
    canvas.roundRect(-13, -8, 26, 16, 2)
    canvas.fill()
    canvas.restore()
  }
}
