import { type CSSProperties, type ReactNode, useId } from 'react'
import { haptic } from '@/platform/phone'
import { Switch } from '@/ui/form/Switch'
import { Icon, type IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import styles from './AccountRows.module.css'

export function AccountRowGroup({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className={styles.group}>
      <h2 className={styles.heading}>{title}</h2>
      <div className={styles.card}>{children}</div>
    </section>
  )
}

interface RowLook {
  icon: IconName
  color: string
  title: string
  subtitle?: string
  testId?: string
}

const tint = (color: string) => ({ '--tint': color }) as CSSProperties

const RowWords = ({ icon, color, title, subtitle }: RowLook) => (
  <>
    <IconTile icon={icon} color={color} size={34} />
    <span className={styles.words}>
      <span className={styles.title}>{title}</span>
      {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
    </span>
  </>
)

interface AccountRowProps extends RowLook {
  /** Shown before the arrow. */
  end?: ReactNode
  busy?: boolean
  onTap: () => void
}

export function AccountRow({ end, busy, onTap, ...look }: AccountRowProps) {
  const tap = () => {
    haptic('light')
    onTap()
  }
  return (
    <button type="button" className={styles.row} aria-busy={busy} data-testid={look.testId} onClick={tap}>
      <RowWords {...look} />
      {end}
      <Icon name="chevron_right" size={20} className={styles.arrow} />
    </button>
  )
}

interface AccountSwitchRowProps extends RowLook {
  value: boolean
  /** Without this, the switch can't be used yet. */
  onToggle?: () => void
  /** Shown instead of the switch. */
  end?: ReactNode
}

export function AccountSwitchRow({ value, onToggle, end, ...look }: AccountSwitchRowProps) {
  const id = useId()
  const toggle = () => {
    haptic('light')
    onToggle?.()
  }
  return (
    <label htmlFor={id} className={styles.row} data-testid={look.testId}>
      <RowWords {...look} />
      {end ?? <Switch id={id} value={value} onChange={onToggle && toggle} />}
    </label>
  )
}

export const AccountRowTag = ({ text, warning }: { text: string; warning?: boolean }) => (
  <span className={styles.tag} data-warning={warning ? '' : undefined}>
    {text}
  </span>
)

interface AccountActionButtonProps {
  label: string
  icon: IconName
  color: string
  onTap: () => void
}

export const AccountActionButton = ({ label, icon, color, onTap }: AccountActionButtonProps) => (
  <button type="button" className={styles.action} style={tint(color)} onClick={onTap}>
    <Icon name={icon} size={18} />
    {label}
  </button>
)
