/*
 * Asks in a bottom sheet whether to withdraw a scheduled letter and tells the user that the
 * postage isn't refunded. It only returns the answer; the caller sends the request.
 */
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import look from '../look/mailLook.module.css'
import styles from './askToWithdraw.module.css'

const WithdrawSheet = ({ onAnswer }: { onAnswer: (isSure: boolean) => void }) => (
  <div className={`${look.mail} ${look.sheet}`}>
    <AppBottomSheet padding="8px 20px 18px">
      <div className={styles.question}>
        <Icon name="undo" size={40} color="var(--rose)" />
        <h2>撤回这封定时信？</h2>
        <p>撤回后不会送达，也不会生成回信；已支付的寄信邮资不退还。</p>
      </div>
      <div className={styles.answers}>
        <ActionButton label="保留" className={styles.keep} onTap={() => onAnswer(false)}>
          保留
        </ActionButton>
        <ActionButton
          label="确认撤回"
          className={styles.withdraw}
          testId="confirm-withdraw"
          onTap={() => onAnswer(true)}
        >
          确认撤回
        </ActionButton>
      </div>
    </AppBottomSheet>
  </div>
)

export async function askToWithdraw(): Promise<boolean> {
  // The sheet's `close` serves as the answer callback, so a tap closes the sheet and settles the
  // promise with true or false. Comparing with true turns any other result into a no, so the
  // letter is withdrawn only after a tap on the confirm button.
  const options = { barrier: 0.62, careful: true }
  return (await showAppSheet<boolean>(({ close }) => <WithdrawSheet onAnswer={close} />, options)) === true
}
