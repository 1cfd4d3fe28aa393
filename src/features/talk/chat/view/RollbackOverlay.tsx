import { Spinner } from '@/ui/Spinner'
import styles from './RollbackOverlay.module.css'

/** Covers the chat while the service takes back what was said: nothing may be tapped meanwhile. */
export const RollbackOverlay = () => (
  <div className={styles.layer} role="alertdialog" aria-label="回溯中" data-testid="chat-rollback">
    <div className={styles.box}>
      <Spinner size={28} />
      回溯中
    </div>
  </div>
)
