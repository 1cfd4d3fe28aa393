/*
 * Draws the rows and small parts for the settings sheets. The components hold no state: values
 * come in as props and choices go out through callbacks, so a row looks different only once its
 * parent passes new props. Both rows are locked by the parent, through a busy flag or by leaving
 * out a callback.
 */
import { Switch } from '@/ui/form/Switch'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './pieces.module.css'
import type { ProactiveFrequency } from './proactiveSetting'

export const SheetNote = ({ text }: { text: string }) => <p className={styles.note}>{text}</p>

interface SavedSwitchProps {
  label: string
  value: boolean
  saving: boolean
  /**
   * GreetingTimeRow leaves this out while any greeting is being saved, so a toggle then has no
   * handler to reach.
   */
  onChange?: (value: boolean) => void
  testId?: string
}

/** A switch that saves each change at once. It is replaced by a spinner meanwhile. */
export const SavedSwitch = ({ saving, ...input }: SavedSwitchProps) => (
  <span className={styles.end}>{saving ? <Spinner size={20} label="正在保存" /> : <Switch {...input} />}</span>
)

interface GreetingTimeRowProps {
  icon: IconName
  label: string
  time: string
  enabled: boolean
  /**
   * Puts the spinner in place of this row's switch, while `savingAny` disables the time button and
   * removes the switch's handler. With false here and true there, the switch stays visible but
   * can't start a second save.
   */
  savingThis: boolean
  savingAny: boolean
  onToggle: (enabled: boolean) => void
  /**
   * Available while the greeting is off too, since the time button depends on `savingAny` and not
   * on `enabled`.
   */
  onPickTime: () => void
  testId: string
}

export function GreetingTimeRow(props: GreetingTimeRowProps) {
  const { icon, label, time, enabled, savingThis, savingAny, onToggle, onPickTime, testId } = props
  return (
    <div className={styles.greeting} data-testid={testId}>
      <Icon name={icon} size={22} color="var(--accent)" />
      <span className={styles.words}>
        <span className={styles.name}>{label}</span>
        <button
          type="button"
          className={styles.time}
          disabled={savingAny}
          data-testid={`companion-time-${label}`}
          onClick={onPickTime}
        >
          每天 {time}
          <Icon name="edit" size={13} />
        </button>
      </span>
      <SavedSwitch label={label} value={enabled} saving={savingThis} onChange={savingAny ? undefined : onToggle} />
    </div>
  )
}

interface FrequencyOptionRowProps {
  option: ProactiveFrequency
  /**
   * Controls the pressed state and the check mark, independently of `onSelect`: a row can be
   * selected and disabled at once.
   */
  selected: boolean
  /** Undefined if the option can't be chosen. */
  onSelect?: () => void
}

export const FrequencyOptionRow = ({ option, selected, onSelect }: FrequencyOptionRowProps) => (
  <button
    type="button"
    className={styles.frequency}
    aria-pressed={selected}
    disabled={!onSelect}
    data-testid={`companion-frequency-${option.code}`}
    onClick={onSelect}
  >
    <Icon name={option.icon} size={20} color="var(--accent)" />
    <span className={styles.words}>
      <span className={styles.frequencyName}>
        {option.name} · {option.perDayText}
      </span>
      <span className={styles.description}>{option.description}</span>
    </span>
    {selected && <Icon name="check_circle" size={20} color="var(--accent)" />}
  </button>
)
