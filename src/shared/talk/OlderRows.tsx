import { Spinner } from '@/ui/Spinner'
import styles from './TalkList.module.css'

interface OlderRowsProps {
  loading: boolean
  failed?: boolean
  onRetry: () => void
}

/** Shown above the oldest row while earlier ones can be loaded. */
export const OlderRows = ({ loading, failed, onRetry }: OlderRowsProps) => (
  <div className={styles.older}>
    {loading && <Spinner size={18} color="var(--accent-light)" label="正在加载更早的内容" />}
    {failed && !loading && (
      <button type="button" className={styles.retry} onClick={() => onRetry()}>
        加载失败，点击重试
      </button>
    )}
  </div>
)
