/*
 * Draws a field for a texted code next to the button that requests it. The parent owns the typed
 * code, while the sending state and the remaining seconds come from the countdown of the phone
 * number. A tap runs `requestCode` through `send`, which starts the countdown with the seconds it
 * returns.
 */
import { tellFailure } from '@/ui/feedback'
import { roundedFieldBorder } from '@/ui/form/roundedFieldBorder'
import { TextInput } from '@/ui/form/TextInput'
import { Spinner } from '@/ui/Spinner'
import { type CodeRequest, useCodeCountdown } from './codeCountdown'
import styles from './phoneCodes.module.css'
import { digitsOnly } from './phoneField'

interface CodeInputRowProps {
  value: string
  onChange: (code: string) => void
  /** the number that gets the code; it can be masked */
  phone: string
  /** If it fails, the user sees the error's message. */
  requestCode: CodeRequest
  fieldTestId: string
  buttonTestId: string
}

/** A field for a code of six digits, with a button that requests one. */
export function CodeInputRow(props: CodeInputRowProps) {
  const { value, onChange, phone, requestCode, fieldTestId, buttonTestId } = props
  // The countdown is found by the masked number, so 13800001234 and 138****1234 lead to the same
  // one.
  const { sending, canSend, label, send } = useCodeCountdown(phone)
  const border = roundedFieldBorder(14)
  const requestOrTell = async () => {
    try {
      await send(requestCode)
    } catch (error) {
      // `send` passes on the error of a failed request. It must be caught here, because nothing
      // waits for the promise of the click handler. No new countdown has started, so the button
      // can be used again.
      tellFailure(error, '验证码发送失败，请稍后再试')
    }
  }
  return (
    <div className={styles.row}>
      <div className={`${border.className} ${styles.codeBox}`} style={border.style}>
        <TextInput
          value={value}
          onChange={onChange}
          hint="6 位验证码"
          label="验证码"
          inputMode="numeric"
          autoComplete="one-time-code"
          formatters={digitsOnly}
          maxLength={6}
          className={styles.code}
          testId={fieldTestId}
        />
      </div>
      <button
        type="button"
        className={styles.send}
        disabled={!canSend}
        aria-busy={sending}
        data-testid={buttonTestId}
        onClick={requestOrTell}
      >
        {sending ? <Spinner size={18} label="发送中" /> : label}
      </button>
    </div>
  )
}
