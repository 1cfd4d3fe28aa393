import { useId } from 'react'
import { Switch } from './form/Switch'
import { Icon, type IconName } from './Icon'
import styles from './SettingRows.module.css'

/** Rows of a settings panel, such as the chat's drawer. */

export const SettingsSectionTitle = ({ title }: { title: string }) => <h3 className={styles.section}>{title}</h3>

interface RowProps {
  icon: IconName
  title: string
  subtitle: string
  testId?: string
}

const RowWords = ({ icon, title, subtitle }: RowProps) => (
  <>
    <span className={styles.tile}>
      <Icon name={icon} size={19} />
    </span>
    <span className={styles.words}>
      <span className={styles.title}>{title}</span>
      <span className={styles.subtitle}>{subtitle}</span>
    </span>
  </>
)

interface SettingSwitchRowProps extends RowProps {
  value: boolean
  /** undefined: the row is faded and can't be switched */
  onChange?: (value: boolean) => void
}

export function SettingSwitchRow({ value, onChange, testId, ...words }: SettingSwitchRowProps) {
  const id = useId()
  return (
    <label htmlFor={id} className={styles.row} data-off={onChange ? undefined : ''}>
      <RowWords {...words} />
      <Switch id={id} value={value} onChange={onChange} testId={testId} />
    </label>
  )
}

interface SettingLinkRowProps extends RowProps {
  onTap: () => void
}

export const SettingLinkRow = ({ onTap, testId, ...words }: SettingLinkRowProps) => (
  <button type="button" className={`${styles.row} ${styles.link}`} data-testid={testId} onClick={() => onTap()}>
    <RowWords {...words} />
    <Icon name="chevron_right" size={20} color="var(--text-dim)" />
  </button>
)
