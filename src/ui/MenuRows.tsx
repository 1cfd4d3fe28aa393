import { type ComponentProps, type ReactNode, useId } from 'react'
import { Switch } from './form/Switch'
import { Icon, type IconName } from './Icon'
import styles from './MenuRows.module.css'
import { Spinner } from './Spinner'

/** Rows in one rounded card, with lines between them. */
export const MenuGroupCard = ({ children }: { children: ReactNode }) => <div className={styles.group}>{children}</div>

interface RowWordsProps {
  icon: IconName
  /** the icon's */
  color?: string
  /** a color or a gradient behind the icon */
  fill?: string
  title: string
  subtitle?: string
}

function RowWords({ icon, title, subtitle, ...look }: RowWordsProps) {
  const { color = 'var(--accent-light)', fill = 'var(--accent-faint)' } = look
  return (
    <>
      <span className={styles.badge} style={{ color, background: fill }}>
        <Icon name={icon} size={20} />
      </span>
      <span className={styles.words}>
        <span className={styles.title}>{title}</span>
        {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
      </span>
    </>
  )
}

interface MenuRowProps extends RowWordsProps {
  /** in place of the arrow; null for nothing */
  end?: ReactNode
  onTap: () => void
  /** at work: a ring at the end, and no second tap */
  busy?: boolean
  testId?: string
  isPressed?: boolean
  /** for what can't be undone */
  danger?: boolean
  /** for a row that follows the finger by itself */
  press?: Partial<ComponentProps<'button'>>
}

/** A way to somewhere else: an icon in a circle, a title and what is there. */
export function MenuRow(props: MenuRowProps) {
  const { end = <Icon name="chevron_right" size={20} className={styles.chevron} />, busy, testId } = props
  return (
    <button
      type="button"
      className={styles.row}
      data-pressed={props.isPressed || undefined}
      data-danger={props.danger || undefined}
      data-testid={testId}
      disabled={busy}
      aria-busy={busy}
      onClick={() => props.onTap()}
      {...props.press}
    >
      <RowWords {...props} />
      {busy ? <Spinner size={20} /> : end}
    </button>
  )
}

interface MenuSwitchRowProps extends RowWordsProps {
  value: boolean
  onChange: (value: boolean) => void
  /** at work: a ring in place of the switch */
  busy?: boolean
  testId?: string
}

/** Something that is on or off, among rows that lead elsewhere. */
export function MenuSwitchRow({ value, onChange, busy, testId, ...words }: MenuSwitchRowProps) {
  const id = useId()
  return (
    <label htmlFor={id} className={styles.row}>
      <RowWords {...words} />
      {busy ? <Spinner size={20} /> : <Switch id={id} value={value} onChange={onChange} testId={testId} />}
    </label>
  )
}
