import { useEffect, useRef } from 'react'
import { useReducedMotion } from '../motion'
import styles from './SignInBackdropPainter.module.css'

interface Glow {
  color: string
  /** a part of the backdrop's width */
  radius: number
  /** its position as fractions of width and height, for an angle of the common rotation */
  place: (angle: number) => readonly [x: number, y: number]
}

const { sin, cos, PI } = Math

const GLOWS: readonly Glow[] = [
  {
    color: 'rgb(232 184 109 / 9.4%)',
    radius: 0.55,
    place: (angle) => [0.15 + 0.08 * sin(angle), 0.25 + 0.06 * cos(angle)],
  },
  {
    color: 'rgb(232 80 109 / 6.3%)',
    radius: 0.5,
    place: (angle) => [0.85 + 0.06 * cos(angle + 1), 0.65 + 0.08 * sin(angle + 1)],
  },
  {
    color: 'rgb(80 200 160 / 4.7%)',
    radius: 0.4,
    place: (angle) => [0.5 + 0.05 * sin(angle + 2), 0.85 + 0.04 * cos(angle + 2)],
  },
]

const STEPS = 24

const transformAt = ([x, y]: readonly [number, number]) =>
  `translate(${100 * x}cqw, ${100 * y}cqh) translate(-50%, -50%)`

/**
 * Three soft lights that move through a full circle in 8 seconds and back again. Only the compositor moves them, so the
 * form above stays responsive.
 */
export function SignInBackdropPainter() {
  const glows = useRef<HTMLDivElement>(null)
  const isStill = useReducedMotion()

  useEffect(() => {
    if (isStill || !glows.current) return
    const moves = GLOWS.map(({ place }, at) =>
      glows.current?.children[at]?.animate(
        Array.from({ length: STEPS + 1 }, (_, step) => ({ transform: transformAt(place((2 * PI * step) / STEPS)) })),
        { duration: 8000, iterations: Number.POSITIVE_INFINITY, direction: 'alternate' },
      ),
    )
    return () => {
      for (const move of moves) move?.cancel()
    }
  }, [isStill])

  return (
    <div className={styles.backdrop}>
      <div ref={glows}>
        {GLOWS.map(({ color, radius, place }) => (
          <div
            key={color}
            className={styles.glow}
            style={{ '--glow': color, width: `${200 * radius}cqw`, transform: transformAt(place(0)) } as object}
          />
        ))}
      </div>
      <div className={styles.grid} />
    </div>
  )
}
