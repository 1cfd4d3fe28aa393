import { type CodeRequest, useCodeCountdown } from './codeCountdown'
import styles from './phoneCodes.module.css'

/** Stands at the end of a code field. Whoever gives `onSend` words its failures. */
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
