/*
 * Draws the keys of a dial pad and reports each tap through `onKey`. It stores nothing, so the
 * caller decides what a key does.
 */
import { haptic } from '@/platform/phone'
import styles from './DialPad.module.css'

/**
 * The first text is passed to `onKey` and must be unique, as it is also the React key. The second
 * is only a caption: the `+` below 0 can't be typed.
 */
const KEYS = [
  ['1', ''],
  ['2', 'ABC'],
  ['3', 'DEF'],
  ['4', 'GHI'],
  ['5', 'JKL'],
  ['6', 'MNO'],
  ['7', 'PQRS'],
  ['8', 'TUV'],
  ['9', 'WXYZ'],
  ['*', ''],
  ['0', '+'],
  ['#', ''],
] as const

interface DialPadProps {
  onKey: (digit: string) => void
  /** may set `--dial-key`, the size of a key, and the gaps */
  className?: string
}

/** The twelve round keys of a telephone. */
export const DialPad = ({ onKey, className = '' }: DialPadProps) => (
  <div className={`${styles.pad} ${className}`}>
    {KEYS.map(([digit, letters]) => (
      <button
        key={digit}
        type="button"
        className={styles.key}
        aria-label={digit}
        onClick={() => {
          haptic('selection')
          onKey(digit)
        }}
      >
        <span className={styles.digit}>{digit}</span>
        {letters && <span className={styles.letters}>{letters}</span>}
      </button>
    ))}
  </div>
)
