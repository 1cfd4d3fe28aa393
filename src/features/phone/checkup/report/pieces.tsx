import type { ReactNode } from 'react'
import { type AgentLook, lookOf } from '@/shared/avatars/agentLooks'
import { AiDisclosureLine } from '@/ui/aiMarks'
import { Icon } from '@/ui/Icon'
import { graphemes } from '@/ui/text/graphemes'
import styles from './pieces.module.css'

/** The content of a report, below the notice that it is AI-generated. */
export const ReportSection = ({ children }: { children: ReactNode }) => (
  <div className={styles.section}>
    <AiDisclosureLine
      text="报告内容由人工智能虚构生成 · 并非真实记录"
      color="var(--text-secondary)"
      ground="color-mix(in srgb, var(--text) 5%, transparent)"
      testId="sim-report-ai-label"
    />
    {children}
  </div>
)

export const ReportEmpty = ({ text }: { text: string }) => (
  <div className={styles.empty}>
    <Icon name="inbox" size={40} />
    <p>{text}</p>
  </div>
)

interface RowCardProps<T> {
  rows: readonly T[]
  children: (row: T, index: number) => ReactNode
}

/** Rows in one card, with hairlines between them. */
export const RowCard = <T,>({ rows, children }: RowCardProps<T>) => (
  <ul className={styles.card}>
    {rows.map((row, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a report never changes, and its rows have no ids
      <li key={index}>{children(row, index)}</li>
    ))}
  </ul>
)

const TINTS: readonly AgentLook[] = '#6b9bd1 #d98b6b #7fb069 #b07bc4 #d1737e #5fa8a0'
  .split(' ')
  .map((color) => ({ color }))

/** A name has the same color in all reports. */
export const tintOf = (name: string): string => lookOf(name, TINTS).color

/** The first character as the user sees it. It can consist of several code points. */
export const letterOf = (name: string): string => graphemes(name)[0] ?? '?'

export const LetterAvatar = ({ name, size = 44 }: { name: string; size?: number }) => (
  <span
    className={styles.letter}
    style={{ width: size, height: size, fontSize: size * 0.42, borderRadius: size * 0.2, background: tintOf(name) }}
    aria-hidden="true"
  >
    {letterOf(name)}
  </span>
)

/** A note below a row. Warnings are red. */
export const NoteBox = ({ note, isWarning }: { note: string; isWarning: boolean }) =>
  note && (
    <p className={styles.note} data-warning={isWarning || undefined}>
      {note}
    </p>
  )

export const joinParts = (...parts: readonly string[]): string => parts.filter(Boolean).join(' · ')
