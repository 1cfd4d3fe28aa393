import type { CSSProperties } from 'react'
import styles from './Slider.module.css'

interface SliderProps {
  /** shown at the nearest end when it lies outside */
  value: number
  min: number
  max: number
  /** the smallest move; without it the slider runs freely */
  step?: number
  onChange: (value: number) => void
  /** the finger left the knob, or a key moved it */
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
