import type { ReactNode } from 'react'
import { accentStyle } from '@/ui/accent'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './FormNotice.module.css'

interface FormNoticeProps {
  text: string
  icon?: IconName
  /** the color, for a notice that should stand out */
  accent?: string
}

/** An unobtrusive line that explains something. */
export function FormNotice({ text, icon = 'info_outlined', accent }: FormNoticeProps) {
  return (
    <p className={styles.notice} style={{ color: accent }}>
      <Icon name={icon} size={14} className={styles.icon} />
      {text}
    </p>
  )
}

interface FormBoxProps {
  children: ReactNode
  padding?: number | string
  /** the color of the frame */
  accent?: string
  testId?: string
}

/** A frame around related fields in a section, such as one entry of a list. */
export function FormBox({ children, padding = 12, accent, testId }: FormBoxProps) {
  return (
    <div
      className={styles.box}
      data-accented={accent ? '' : undefined}
      style={{ padding, ...accentStyle(accent) }}
      data-testid={testId}
    >
      {children}
    </div>
  )
}
