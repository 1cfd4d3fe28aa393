/*
 * Frames one section of the form with an icon, a title and a subtitle above its fields, and writes
 * `part` into `data-part`, so that the section named by a fault can be found in the page.
 */
import type { ReactNode } from 'react'
import type { IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import type { FaultyPart } from './draftChecks'
import styles from './form.module.css'

interface SectionCardProps {
  /** for sections in which a check can fail */
  part?: FaultyPart
  icon: IconName
  color: string
  title: string
  subtitle: string
  children: ReactNode
}

export const SectionCard = ({ part, icon, color, title, subtitle, children }: SectionCardProps) => (
  <section className={styles.card} data-part={part}>
    <header className={styles.head}>
      <IconTile icon={icon} color={color} />
      <div>
        <h2>{title}</h2>
        <p>{subtitle}</p>
      </div>
    </header>
    {children}
  </section>
)
