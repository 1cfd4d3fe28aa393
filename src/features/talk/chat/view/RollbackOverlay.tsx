import { Spinner } from '@/ui/Spinner'
import styles from './RollbackOverlay.module.css'

/** Covers the chat while the service deletes messages, because nothing may be tapped then. */
export const RollbackOverlay = () => (
  <div className={styles.layer} role="alertdialog" aria-label="回溯中" data-testid="chat-rollback">
    <div className={styles.box}>
      <Spinner size={28} />
      回溯中
    </div>
  </div>
)
