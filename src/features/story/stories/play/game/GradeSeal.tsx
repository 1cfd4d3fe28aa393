import type { CSSProperties } from 'react'
import styles from './game.module.css'

const GRADES: Record<string, string> = { S: '#ffc94d', A: '#ff9f6b', B: '#8fc7ff', C: '#b0a6c2' }

/** The grade of a finished game. */
export const GradeSeal = ({ grade, diameter }: { grade: string; diameter: number }) => (
  <span
    className={styles.seal}
    style={
      {
        '--grade': GRADES[grade] ?? '#8c8399',
        width: diameter,
        height: diameter,
        fontSize: diameter * 0.52,
      } as CSSProperties
    }
  >
    {grade}
  </span>
)
