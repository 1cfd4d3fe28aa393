import type { ComponentProps, ReactNode } from 'react'
import { Icon, type IconName } from './Icon'
import styles from './MenuRows.module.css'

/** Rows in one rounded card, with lines between them. */
export const MenuGroupCard = ({ children }: { children: ReactNode }) => <div className={styles.group}>{children}</div>

interface MenuRowProps {
  icon: IconName
  /** the icon's */
  color?: string
  /** a color or a gradient behind the icon */
  fill?: string
  title: string
  subtitle?: string
  /** in place of the arrow; null for nothing */
  end?: ReactNode
  onTap: () => void
  testId?: string
  isPressed?: boolean
  /** for what can't be undone */
  danger?: boolean
  /** for a row that follows the finger by itself */
  press?: Partial<ComponentProps<'button'>>
}

/** A way to somewhere else: an icon in a circle, a title and what is there. */
export function MenuRow(props: MenuRowProps) {
  const { icon, color = 'var(--accent-light)', fill = 'var(--accent-faint)', title, subtitle, end, testId } = props
  return (
    <button
      type="button"
      className={styles.row}
      data-pressed={props.isPressed || undefined}
      data-danger={props.danger || undefined}
      data-testid={testId}
      onClick={() => props.onTap()}
      {...props.press}
    >
      <span className={styles.badge} style={{ color, background: fill }}>
        <Icon name={icon} size={20} />
      </span>
      <span className={styles.words}>
        <span className={styles.title}>{title}</span>
        {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
      </span>
      {end === undefined ? <Icon name="chevron_right" size={20} className={styles.chevron} /> : end}
    </button>
  )
}
