import type { CSSProperties } from 'react'
import styles from './Slider.module.css'

interface SliderProps {
  /** a value outside the range is shown at the nearest end */
  value: number
  min: number
  max: number
  /** the step size; any value is possible without it */
  step?: number
  onChange: (value: number) => void
  /** called when the finger lets go, or after a key press */
  onSettle?: (value: number) => void
  label: string
  disabled?: boolean
}

export function Slider({ value, min, max, step, onChange, onSettle, label, disabled }: SliderProps) {
  const shown = Math.min(max, Math.max(min, value))
  return (
    <input
      type="range"
      className={styles.slider}
      style={{ '--part': (shown - min) / (max - min || 1) } as CSSProperties}
      min={min}
      max={max}
      step={step ?? 'any'}
      value={shown}
      disabled={disabled}
      aria-label={label}
      onChange={(event) => onChange(event.currentTarget.valueAsNumber)}
      onPointerUp={onSettle && ((event) => onSettle(event.currentTarget.valueAsNumber))}
      onKeyUp={onSettle && ((event) => onSettle(event.currentTarget.valueAsNumber))}
    />
  )
}
