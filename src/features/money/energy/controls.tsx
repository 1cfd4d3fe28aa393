import type { CSSProperties, ReactNode } from 'react'
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './controls.module.css'

export const SectionCard = ({ children }: { children: ReactNode }) => (
  <section className={styles.card}>{children}</section>
)

export const SectionTitle = ({ icon, title }: { icon: IconName; title: string }) => (
  <h2 className={styles.title}>
    <Icon name={icon} size={18} color="var(--text-dim)" />
    {title}
  </h2>
)

interface EnergyActionButtonProps {
  label: string
  icon: IconName
  color: string
  busy?: boolean
  /** Without it, the button is disabled and grey. */
  onTap?: () => void
}

export const EnergyActionButton = ({ label, icon, color, busy = false, onTap }: EnergyActionButtonProps) => (
  <ActionButton
    label={label}
    className={styles.action}
    style={{ '--tone': color } as CSSProperties}
    onTap={busy ? undefined : onTap}
  >
    {busy ? <span className={styles.ring} role="progressbar" aria-label={label} /> : <Icon name={icon} size={20} />}
    {label}
  </ActionButton>
)
