/*
 * Draws one frame of the moving background for the place of a date. The exported painter picks a
 * drawing by the place code and gives it the size and the time. The drawings keep nothing between
 * frames: every position follows from the number of the shape, the size and the time, so frames
 * can be skipped without harm. Constant steps per shape spread the shapes out without random
 * numbers, which would make them jump in each frame.
 */
import { fillCircle, type Painter, TURN, withOpacity, wrap } from '@/ui/painters/painter'

export interface SceneInputs {
  readonly placeCode: string
  /** The time in units of eight seconds. It doesn't start again at 1, because slow movements would jump. */
  readonly progress: number
}

type Draw = (canvas: CanvasRenderingContext2D, width: number, height: number, time: number) => void

/**
 * Keeps only the fraction, so 2.3 becomes 0.3. This lets movements repeat although the time keeps
 * growing.
 */
const cycle = (value: number) => wrap(value, 1)
/**
 * `place` is the number of a shape, counted from 0, and not the place of the date.
 */
const times = (count: number, draw: (place: number) => void) => {
  for (let place = 0; place < count; place++) draw(place)
}

function drawLine(canvas: CanvasRenderingContext2D, fromX: number, fromY: number, toX: number, toY: number) {
  // Starts a new path for each line. Otherwise `stroke` would draw the earlier lines again, and
  // their translucent colour would get denser.
  canvas.beginPath()
  canvas.moveTo(fromX, fromY)
  canvas.lineTo(toX, toY)
  canvas.stroke()
}

/** The animation of each place. */
const SCENES: Readonly<Record<string, Draw>> = {
  /** rain in the window */
  CAFE(canvas, width, height, time) {
    canvas.strokeStyle = withOpacity('#9fd7ff', 0.333)
    canvas.lineWidth = 0.8
    times(18, (place) => {
      // Keeps the rain in the right part, from 0.53 of the width to the edge. Drop 12 gets 0.492,
      // which wraps to 0.022 and lands at 0.552.
      const x = (wrap(0.041 * place, 0.47) + 0.53) * width
      const y = cycle(time + 0.071 * place) * 0.72 * height
      drawLine(canvas, x, y, x - 2, y + 18)
    })
  },
  /** wind from the right */
  PARK(canvas, width, height, time) {
    canvas.strokeStyle = withOpacity('#79c49b', 0.467)
    canvas.lineWidth = 1.1
    times(9, (place) => {
      // Runs from 1.08 down to -0.1 of the width. At a width of 390 that is from 421 to -39, so
      // the jump back happens out of sight.
      const x = width * (1.08 - 1.18 * cycle(time + 0.113 * place))
      const y = (wrap(0.097 * place, 0.58) + 0.12) * height
      drawLine(canvas, x, y, x - 12, y + 5)
    })
  },
  /** dust that sinks in warm light */
  BOOKSTORE(canvas, width, height, time) {
    canvas.fillStyle = withOpacity('#f4d59b', 0.4)
    times(13, (place) => {
      // At 0.36 rounds per time unit, a speck needs about 22 seconds to sink from 0.08 to 0.78 of
      // the height.
      const way = cycle(0.36 * time + 0.083 * place)
      fillCircle(canvas, width * cycle(0.173 * place), height * (0.7 * way + 0.08), 0.8 + 0.35 * (place % 3))
    })
  },
  /** two lines like those on an old screen */
  ARCADE(canvas, width, height, time) {
    canvas.lineWidth = 1
    const first = cycle(1.25 * time) * height
    canvas.strokeStyle = withOpacity('#54fff4', 0.188)
    drawLine(canvas, 0, first, width, first)
    // Stays 0.42 of the height below the first line and comes in again at the top. At a height of
    // 800, a first line at 600 puts this one at 936, which wraps to 136.
    const second = wrap(first + 0.42 * height, height)
    canvas.strokeStyle = withOpacity('#ff617a', 0.157)
    drawLine(canvas, 0, second, width, second)
  },
  /** sparks that rise and fade */
  NIGHT_MARKET(canvas, width, height, time) {
    canvas.fillStyle = withOpacity('#ffd26a', 0.467)
    times(10, (place) => {
      const way = cycle(0.42 * time + 0.109 * place)
      // The fading comes from the size: the radius shrinks from 1.8 to 0.8 on the way up, while
      // the opacity stays the same.
      fillCircle(canvas, width * (wrap(0.21 * place, 0.84) + 0.08), height * (0.82 - 0.5 * way), 1 - way + 0.8)
    })
  },
  /** bubbles */
  AQUARIUM(canvas, width, height, time) {
    canvas.strokeStyle = withOpacity('#8debff', 0.4)
    canvas.lineWidth = 0.8
    times(15, (place) => {
      const way = cycle(0.28 * time + 0.071 * place)
      const x = width * (wrap(0.137 * place, 0.9) + 0.05)
      canvas.beginPath()
      // `place & 3` runs through 0 to 3, so the radii are 1.2, 2.2, 3.2 and 4.2.
      canvas.arc(x, height * (0.9 - 0.82 * way), (place & 3) + 1.2, 0, TURN)
      canvas.stroke()
    })
  },
  /** stars that get brighter and darker together */
  ROOFTOP(canvas, width, height, time) {
    // One opacity for all stars, between 0.17 and 0.53, with one full swing per time unit.
    canvas.fillStyle = withOpacity('#ffffff', 0.35 + 0.18 * Math.sin(TURN * time))
    times(14, (place) => {
      const x = width * cycle(0.173 * place + 0.07)
      fillCircle(canvas, x, height * (wrap(0.097 * place, 0.38) + 0.05), (place & 3) === 0 ? 1.2 : 0.65)
    })
  },
  /** lights of shop windows passing by */
  MALL(canvas, width, height, time) {
    canvas.lineWidth = 1.1
    canvas.lineCap = 'round'
    const colors = [withOpacity('#ff8fb8', 0.212), withOpacity('#c7abdc', 0.21), withOpacity('#8fc7ff', 0.208)]
    times(7, (place) => {
      const way = cycle(0.34 * time + 0.157 * place)
      const y = height * (0.105 * place + 0.08)
      // The index is always 0, 1 or 2, so the fallback only satisfies the type checker.
      canvas.strokeStyle = colors[place % 3] ?? ''
      drawLine(canvas, width * (way - 0.2), y, width * (way + 0.16), y)
    })
  },
}

/** The light of a cinema screen, also for unknown places. */
const drawGlow: Draw = (canvas, width, height, time) => {
  const glow = canvas.createLinearGradient(0, 0, 0, height)
  glow.addColorStop(0, withOpacity('#ff8c74', 0))
  // The middle swings between 0.08 and 0.14 and is darkest at time 0. The outer stops stay
  // transparent, so the light has no hard edge.
  glow.addColorStop(0.5, withOpacity('#ff8c74', 0.11 - 0.03 * Math.cos(TURN * time)))
  glow.addColorStop(1, withOpacity('#ff8c74', 0))
  canvas.fillStyle = glow
  canvas.fillRect(0, 0, width, height)
}

export const DatePlaceAmbiencePainter: Painter<SceneInputs> = (canvas, { width, height }, { placeCode, progress }) =>
  (SCENES[placeCode] ?? drawGlow)(canvas, width, height, progress)
