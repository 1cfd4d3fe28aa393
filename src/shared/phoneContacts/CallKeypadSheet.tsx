/*
 * Shows a sheet with a keypad, the digits typed so far and a button that removes the last one.
 * `DialPad` reports each key, and the sheet appends it to its own state, so the digits are lost
 * when it closes.
 */
import { useState } from 'react'
import { haptic } from '@/platform/phone'
import { IconButton, TextButton } from '@/ui/buttons'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import styles from './CallKeypadSheet.module.css'
import { DialPad } from './DialPad'

interface CallKeypadSheetProps {
  onClose: () => void
}

/** The keypad during a call. It only shows what is typed; nothing is sent. */
function CallKeypadSheet({ onClose }: CallKeypadSheetProps) {
  const [digits, setDigits] = useState('')
  const removeLast = () => {
    // `DialPad` gives this feedback for its own keys, so only the delete button needs it here.
    haptic('selection')
    // Works on the latest text, so quick taps remove one digit each.
    setDigits((typed) => typed.slice(0, -1))
  }
  return (
    <AppBottomSheet>
      <div className={styles.typed}>
        <output className={styles.digits}>{digits}</output>
        {digits && <IconButton icon="backspace_outlined" label="删除" onTap={removeLast} />}
      </div>
      <DialPad className={styles.pad} onKey={(digit) => setDigits((typed) => typed + digit)} />
      <div className={styles.close}>
        <TextButton label="关闭键盘" onTap={onClose} />
      </div>
    </AppBottomSheet>
  )
}

/** Opens an empty keypad over the call. */
export function showCallKeypad(): Promise<unknown> {
  haptic('light')
  return showAppSheet(({ close }) => <CallKeypadSheet onClose={close} />, { heightShare: 0.78 })
}
