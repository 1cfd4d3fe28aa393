/*
 * Lays out one part of the writing desk: a heading with an icon, a title and a hint, and below it
 * whatever the caller passes as children.
 */
import type { ReactNode } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './DeskSection.module.css'

interface DeskSectionProps {
  icon: IconName
  title: string
  hint: string
  children: ReactNode
}

export const DeskSection = ({ icon, title, hint, children }: DeskSectionProps) => (
  <section className={styles.section}>
    <header className={styles.heading}>
      <span className={styles.icon}>
        <Icon name={icon} size={18} />
      </span>
      <div>
        <h2>{title}</h2>
        <p>{hint}</p>
      </div>
    </header>
    {children}
  </section>
)
