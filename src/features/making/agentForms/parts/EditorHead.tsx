/*
 * Draws an editor's title row, with an optional count and room at the end for controls passed as
 * children. An undefined or empty count leaves out its span.
 */
import type { ReactNode } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './parts.module.css'

interface EditorHeadProps {
  icon: IconName
  title: string
  /** for example "3/8" */
  count?: string
  children?: ReactNode
}

/** The title row of a list editor. */
export const EditorHead = ({ icon, title, count, children }: EditorHeadProps) => (
  <header className={styles.editorHead}>
    <Icon name={icon} size={18} color="var(--accent)" />
    <h3>{title}</h3>
    {count && <span className={styles.count}>{count}</span>}
    <span className={styles.end}>{children}</span>
  </header>
)
