import type { ReactNode } from 'react'
import type { IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import styles from './form.module.css'

interface SectionCardProps {
  icon: IconName
  color: string
  title: string
  subtitle: string
  children: ReactNode
}

export const SectionCard = ({ icon, color, title, subtitle, children }: SectionCardProps) => (
  <section className={styles.card}>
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
