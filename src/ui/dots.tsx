import type { CSSProperties } from 'react'
import styles from './dots.module.css'

const dots = [0, 1, 2] as const

/** More items are loading: a pulse that runs through three dots. */
export const LoadingDots = () => (
  <span className={styles.loadingDots} role="progressbar" aria-label="加载中">
    {dots.map((dot) => (
      <i key={dot} style={{ '--place': dot } as CSSProperties} />
    ))}
  </span>
)

/** The agent of a chat is writing: the dots rise and fall one after the other. */
export const ChatTypingDots = () => (
  <span className={styles.typingDots} role="status" aria-label="正在输入">
    {dots.map((dot) => (
      <i key={dot} style={{ '--place': dot } as CSSProperties} />
    ))}
  </span>
)
