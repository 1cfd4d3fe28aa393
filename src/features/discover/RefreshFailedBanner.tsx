import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './RefreshFailedBanner.module.css'

/** Over a list whose refresh failed while it keeps what it had. */
export const RefreshFailedBanner = ({ onRetry }: { onRetry: () => void }) => (
  <div role="alert" className={styles.banner}>
    <Icon name="error_outline" size={18} color="var(--error)" />
    <span className={styles.text}>刷新失败，已保留上次内容</span>
    <Tappable className={styles.retry} onTap={onRetry}>
      <Icon name="refresh" size={16} />
      重新刷新
    </Tappable>
  </div>
)
