import type { ReactNode } from 'react'
import { paperLook } from './papers'
import styles from './TimeMailLetterPaper.module.css'

/** A sheet of the given paper with something written on it, in its own ink. */
export function TimeMailLetterPaper({ code, children }: { code: string; children: ReactNode }) {
  const { className, ...look } = paperLook(code)
  return (
    <article className={`${className} ${styles.sheet}`} {...look}>
      {children}
    </article>
  )
}
