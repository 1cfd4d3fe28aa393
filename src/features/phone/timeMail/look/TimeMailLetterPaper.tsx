import type { ReactNode } from 'react'
import { paperLook } from './papers'
import styles from './TimeMailLetterPaper.module.css'

/** A sheet of letter paper. Put the text of the letter into `LetterLines`. */
export function TimeMailLetterPaper({ code, children }: { code: string; children: ReactNode }) {
  const { className, ...look } = paperLook(code)
  return (
    <article className={`${className} ${styles.sheet}`} {...look}>
      {children}
    </article>
  )
}

/** Aligns the text with the ruled lines of the paper. */
export const LetterLines = ({ children }: { children: ReactNode }) => <div className={styles.lines}>{children}</div>
