/*
 * Provides the building blocks of the settings pages: a section with a card, a row to tap, a row
 * with a switch, a check mark and a button to read again. Both kinds of row pass their texts and
 * icon to `RowWords`, so they look alike, and add their own control at the end. They keep no
 * settings themselves: values come in as props and changes go out through callbacks.
 */
import { type ReactNode, useId } from 'react'
import { ActionButton } from '@/ui/buttons'
import { PolylineIconPainter } from '@/ui/decorations/lineIcons'
import { Switch } from '@/ui/form/Switch'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './SettingsPieces.module.css'

/**
 * Points in a space of 8 by 14, the design size given where it is drawn.
 */
const CHEVRON = [
  [1.5, 1.5],
  [6.5, 7],
  [1.5, 12.5],
] as const
const CHECK = [
  [3, 9.5],
  [7.2, 13.5],
  [15, 4.8],
] as const

/**
 * Callers pick the stroke to suit the size: 3 at size 11 on a wallpaper tile, 2.3 at size 18 in
 * the list of models.
 */
export const SettingsCheckMark = ({ size, strokeWidth }: { size: number; strokeWidth: number }) => (
  <PolylineIconPainter designSize={[18, 18]} points={CHECK} strokeWidth={strokeWidth} width={size} height={size} />
)

interface SettingsSectionProps {
  title: string
  children: ReactNode
  /** under the card */
  footer?: ReactNode
}

/** Rows in one card under a small heading. */
export const SettingsSection = ({ title, children, footer }: SettingsSectionProps) => (
  <section className={styles.section}>
    <h2>{title}</h2>
    <div className={styles.card}>{children}</div>
    {footer}
  </section>
)

interface RowWordsProps {
  icon: IconName
  /** two colors of the tile behind the icon, from top to bottom */
  tile: readonly [string, string]
  title: string
  badge?: string
  subtitle?: string
}

const RowWords = ({ icon, tile: [top, bottom], title, badge, subtitle }: RowWordsProps) => (
  <>
    <span className={styles.tile} style={{ background: `linear-gradient(${top}, ${bottom})` }}>
      <Icon name={icon} size={18} />
    </span>
    <span className={styles.words}>
      <span className={styles.title}>
        {title}
        {badge && <b>{badge}</b>}
      </span>
      {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
    </span>
  </>
)

interface SettingsRowProps extends RowWordsProps {
  /** undefined if the row only shows information */
  onTap?: () => void
  /** shown instead of the arrow */
  end?: ReactNode
  /**
   * Like `testId` and `isSelected`, it has no effect on a row without `onTap`.
   */
  danger?: boolean
  /** for rows of which only one can be selected */
  isSelected?: boolean
  testId?: string
}

export function SettingsRow({ onTap, end, danger, isSelected, testId, ...words }: SettingsRowProps) {
  // Only an undefined `end` gives the arrow. With null the row ends empty, as the row that deletes
  // the wallpaper does.
  const content = (
    <>
      <RowWords {...words} />
      {end === undefined ? (
        <span className={styles.chevron}>
          <PolylineIconPainter designSize={[8, 14]} points={CHEVRON} strokeWidth={2} width={7.7} height={14} />
        </span>
      ) : (
        end
      )}
    </>
  )
  // A plain element and not a disabled button, so that `end` can hold a button of its own, such as
  // the one to read again. HTML doesn't allow a button inside a button.
  if (!onTap) return <div className={styles.row}>{content}</div>
  // `aria-pressed` is left out if `isSelected` is undefined, so ordinary rows aren't announced as
  // toggles.
  return (
    <button
      type="button"
      className={styles.row}
      data-danger={danger || undefined}
      data-testid={testId}
      aria-pressed={isSelected}
      onClick={onTap}
    >
      {content}
    </button>
  )
}

interface PhoneSwitchRowProps extends RowWordsProps {
  value: boolean
  /** undefined until the value is loaded */
  onChange: ((value: boolean) => void) | undefined
  /** shows a spinner instead of the switch */
  isBusy?: boolean
  testId?: string
}

export function PhoneSwitchRow({ value, onChange, isBusy, testId, ...words }: PhoneSwitchRowProps) {
  // Links the label to its switch, so that the words of the row belong to the control too. While
  // the row is busy there is no switch, and a tap on the label has no target.
  const id = useId()
  return (
    <label htmlFor={id} className={styles.row}>
      <RowWords {...words} />
      {isBusy ? (
        <span className={styles.busy}>
          <Spinner size={20} color="var(--settings-subtitle)" />
        </span>
      ) : (
        <Switch id={id} value={value} onChange={onChange} testId={testId} />
      )}
    </label>
  )
}

/**
 * Used where reading a setting has failed. The label is both passed to the button and shown next
 * to the icon.
 */
export const ReadAgainButton = ({ label, onTap }: { label: string; onTap: () => void }) => (
  <ActionButton label={label} onTap={onTap} className={styles.again}>
    <Icon name="refresh" size={16} />
    {label}
  </ActionButton>
)
