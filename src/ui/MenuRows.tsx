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
  /** replaces the arrow at the end; null for nothing */
  end?: ReactNode
  onTap: () => void
  /** shows a spinner at the end and ignores taps */
  busy?: boolean
  testId?: string
  isPressed?: boolean
  /** red, for actions that can't be undone */
  danger?: boolean
  /** further handlers, such as those of `useLongPress` */
  press?: Partial<ComponentProps<'button'>>
}

/** A row that leads to another page: an icon in a circle, a title and a description. */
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
  /** shows a spinner instead of the switch */
  busy?: boolean
  testId?: string
}

/** A row with a switch, among rows that lead to other pages. */
export function MenuSwitchRow({ value, onChange, busy, testId, ...words }: MenuSwitchRowProps) {
  const id = useId()
  return (
    <label htmlFor={id} className={styles.row}>
      <RowWords {...words} />
      {busy ? <Spinner size={20} /> : <Switch id={id} value={value} onChange={onChange} testId={testId} />}
    </label>
  )
}
