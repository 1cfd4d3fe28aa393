import { useRef } from 'react'
import { Icon } from '@/ui/Icon'
import styles from './FormErrorBanner.module.css'

/** Grows in when there is something to say. */
export function FormErrorBanner({ message }: { message: string | undefined }) {
  // On its way out it still shows what it said.
  const last = useRef(message)
  last.current = message ?? last.current
  return (
    <div className={styles.room} data-shown={message ? '' : undefined}>
      <div className={styles.clip}>
        <p className={styles.error} role="alert" aria-hidden={!message}>
          <Icon name="error_outline" size={18} />
          <span>{last.current}</span>
        </p>
      </div>
    </div>
  )
}
