/*
 * Shows the number held in `phone.typed` with the keys that change it. Typing, deleting and
 * calling go to the `PhoneApp`, which updates its holders, and `useHolder` renders the tab again;
 * the tab has no state of its own.
 */
import { useHolder } from '@/core/holders'
import { DialPad } from '@/shared/phoneContacts'
import { ActionButton, IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './DialerTab.module.css'
import type { PhoneApp } from './phoneApp'

/** Lets the user type a number and call it. */
export function DialerTab({ phone }: { phone: PhoneApp }) {
  const number = useHolder(phone.typed)
  // Also true while a call from another tab is open, since the tabs share one `PhoneApp`.
  const isDialing = useHolder(phone.dialing)
  return (
    <div className={styles.room}>
      <div className={styles.dialer}>
        <output className={styles.number} aria-label="号码">
          {number}
        </output>
        <DialPad className={styles.pad} onKey={phone.type} />
        <div className={styles.actions}>
          <span />
          <ActionButton
            label="呼叫"
            className={styles.call}
            busy={isDialing}
            spinnerSize={26}
            onTap={() => void phone.call(number)}
          >
            <Icon name="call" size={32} />
          </ActionButton>
          {number && <IconButton icon="backspace_outlined" label="删除" onTap={phone.removeLast} />}
        </div>
      </div>
    </div>
  )
}
