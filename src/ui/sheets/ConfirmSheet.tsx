import { accentStyle } from '../accent'
import { PrimaryButton, SecondaryButton } from '../buttons'
import { Icon, type IconName } from '../Icon'
import { AppBottomSheet } from './AppBottomSheet'
import styles from './ConfirmSheet.module.css'
import { showAppSheet } from './open'

export interface ConfirmSheetProps {
  title: string
  message: string
  /** a quote of what this is about, up to three lines */
  quote?: string
  confirmLabel?: string
  cancelLabel?: string
  icon?: IconName
  /** pink, for actions that delete something */
  destructive?: boolean
  /** the color of the emblem and the confirm button, instead of pink */
  accent?: string
  /** the test id of the confirm button */
  confirmTestId?: string
  /** for colors of its own */
  className?: string
}

function ConfirmSheet({ onAnswer, ...props }: ConfirmSheetProps & { onAnswer: (isConfirmed: boolean) => void }) {
  const { title, message, quote, confirmLabel = '删除', cancelLabel = '取消', destructive = true } = props
  const { confirmTestId, className, accent } = props
  const { icon = destructive ? 'delete_outline' : 'help_outline' } = props
  return (
    <AppBottomSheet floating padding="8px 20px 16px" className={className}>
      <div className={styles.question}>
        <span
          className={styles.emblem}
          data-destructive={destructive && !accent ? '' : undefined}
          style={accentStyle(accent)}
        >
          <Icon name={icon} size={24} />
        </span>
        <h2 className={styles.title}>{title}</h2>
        {quote && <blockquote className={styles.quote}>{quote}</blockquote>}
        <p className={styles.message}>{message}</p>
      </div>
      <div className={styles.buttons}>
        <SecondaryButton label={cancelLabel} height={46} onTap={() => onAnswer(false)} />
        <PrimaryButton
          label={confirmLabel}
          height={46}
          glow={false}
          color={accent ?? (destructive ? 'var(--error)' : undefined)}
          testId={confirmTestId}
          onTap={() => onAnswer(true)}
        />
      </div>
    </AppBottomSheet>
  )
}

/** Asks before an action that can't be undone. True only when the user confirmed. */
export async function showConfirmSheet(question: ConfirmSheetProps): Promise<boolean> {
  const answer = await showAppSheet<boolean>(({ close }) => <ConfirmSheet {...question} onAnswer={close} />, {
    careful: true,
  })
  return answer === true
}
