import { type CSSProperties, useEffect, useLayoutEffect, useRef } from 'react'
import { prefersReducedMotion, useInView, useReducedMotion } from '../motion'
import { startClock } from './clock'
import styles from './Painting.module.css'
import type { Painter, Size } from './painter'

interface PaintingProps<Inputs> {
  paint: Painter<Inputs>
  /** The painter's inputs or, for an animated picture, a function of its running time in milliseconds. */
  inputs: Inputs | ((elapsed: number) => Inputs)
  /** The length of an animation in milliseconds. Without it, it runs as long as it is visible. */
  runsFor?: number
  /** Pauses the animation. */
  isHeld?: boolean
  className?: string
  style?: CSSProperties
}

/**
 * The highest resolution of animated pictures. Finer pixels aren't noticed, and a phone with three per point would draw
 * more than twice as many.
 */
const DENSITY_IN_MOTION = 2

/**
 * Shows a painter's picture over the whole positioned element that contains it, at the device's resolution. It is only
 * drawn again when its size or inputs change. Animations only run while they are visible. With reduced motion the first
 * frame is shown, or the last one if the animation has an end.
 */
export function Painting<Inputs = undefined>(props: PaintingProps<Inputs>) {
  const { runsFor, isHeld = false, className, style } = props
  const element = useRef<HTMLCanvasElement>(null)
  const newest = useRef(props)
  const size = useRef<Size>({ width: 0, height: 0 })
  const elapsed = useRef(0)
  const isMoving = typeof props.inputs === 'function'
  const isStill = useReducedMotion()
  const runs = useInView(element) && isMoving && !isStill && !isHeld

  const draw = useRef(() => {
    const canvas = element.current?.getContext('2d')
    if (!canvas || size.current.width === 0 || size.current.height === 0) return
    const { paint, inputs } = newest.current
    const moves = isTimed(inputs) && !prefersReducedMotion()
    const density = moves ? Math.min(devicePixelRatio, DENSITY_IN_MOTION) : devicePixelRatio
    const { width, height } = fitResolution(canvas.canvas, size.current, density)
    canvas.reset()
    canvas.scale(width / size.current.width, height / size.current.height)
    paint(canvas, size.current, isTimed(inputs) ? inputs(elapsed.current) : inputs)
  }).current

  useLayoutEffect(() => {
    const last = newest.current
    newest.current = props
    if (last.paint !== props.paint || (!isMoving && !isSame(last.inputs, props.inputs))) draw()
  })

  useLayoutEffect(() => {
    if (!element.current) return
    const observer = new ResizeObserver(([entry]) => {
      if (!entry) return
      size.current = { width: entry.contentRect.width, height: entry.contentRect.height }
      draw()
    })
    observer.observe(element.current)
    return () => observer.disconnect()
  }, [draw])

  useEffect(() => {
    if (isMoving && isStill) {
      elapsed.current = runsFor ?? 0
      draw()
    }
    if (!runs) return
    return startClock((step) => {
      elapsed.current = Math.min(elapsed.current + step, runsFor ?? Number.POSITIVE_INFINITY)
      draw()
      return elapsed.current !== runsFor
    })
  }, [isMoving, isStill, runs, runsFor, draw])

  return <canvas ref={element} className={`${styles.painting} ${className ?? ''}`} style={style} />
}

const isTimed = <Inputs,>(inputs: Inputs | ((elapsed: number) => Inputs)): inputs is (elapsed: number) => Inputs =>
  typeof inputs === 'function'

function fitResolution(canvas: HTMLCanvasElement, { width, height }: Size, density: number) {
  const pixels = { width: Math.round(width * density), height: Math.round(height * density) }
  // only if it has changed: setting it always allocates new memory
  if (canvas.width !== pixels.width) canvas.width = pixels.width
  if (canvas.height !== pixels.height) canvas.height = pixels.height
  return pixels
}

/** Compares plain objects and lists by value. */
function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false
  const [keys, otherKeys] = [Object.keys(one), Object.keys(other)]
  return (
    keys.length === otherKeys.length &&
    keys.every((key) => isSame((one as Record<string, unknown>)[key], (other as Record<string, unknown>)[key]))
  )
}
