import type { ReactNode } from 'react'
import { paperLook } from './papers'
import styles from './TimeMailLetterPaper.module.css'

/** A sheet of the given paper with something written on it, in its own ink. The letter itself lies in `LetterLines`. */
export function TimeMailLetterPaper({ code, children }: { code: string; children: ReactNode }) {
  const { className, ...look } = paperLook(code)
  return (
    <article className={`${className} ${styles.sheet}`} {...look}>
      {children}
    </article>
  )
}

/** What is written stands on the rules of its paper. */
export const LetterLines = ({ children }: { children: ReactNode }) => <div className={styles.lines}>{children}</div>
