import type { CSSProperties } from 'react'
import type { PersonaSex } from './persona'
import styles from './SexSelector.module.css'

const SEXES: readonly { label: string; value: PersonaSex }[] = [
  { label: '跟随全局', value: '' },
  { label: '男', value: 'male' },
  { label: '女', value: 'female' },
  { label: '其他', value: 'other' },
]

interface SexSelectorProps {
  /** Empty if the user's current persona applies. */
  value: PersonaSex
  disabled: boolean
  onChange: (value: PersonaSex) => void
}

export const SexSelector = ({ value, disabled, onChange }: SexSelectorProps) => (
  <fieldset
    className={styles.frame}
    disabled={disabled}
    aria-label="性别"
    style={{ '--place': SEXES.findIndex((sex) => sex.value === value) } as CSSProperties}
  >
    <span className={styles.slide} />
    {SEXES.map((sex) => (
      <button
        key={sex.value}
        type="button"
        className={styles.option}
        aria-pressed={sex.value === value}
        onClick={() => onChange(sex.value)}
      >
        {sex.label}
      </button>
    ))}
  </fieldset>
)
