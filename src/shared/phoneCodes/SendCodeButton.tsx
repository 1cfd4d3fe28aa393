import { type CodeRequest, useCodeCountdown } from './codeCountdown'
import styles from './phoneCodes.module.css'

/** A button at the end of a code field. `onSend` must handle its own errors. */
export function SendCodeButton({ phone, onSend }: { phone: string; onSend: CodeRequest }) {
  const { sending, canSend, label, send } = useCodeCountdown(phone)
  return (
    <button
      type="button"
      className={styles.inlineSend}
      disabled={!canSend}
      data-testid="login-send-sms-code"
      onClick={() => void send(onSend)}
    >
      {sending ? '发送中…' : label}
    </button>
  )
}
