import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { useNetworkReturn } from '@/ui/useNetworkReturn'
import styles from './ChatLoadStates.module.css'
import { ChatTopBarButton } from './ChatTopBar'

interface ChatLoadingViewProps {
  onBack: () => void
}

/** Has a back button, so that the user can leave a chat that doesn't load. */
export const ChatLoadingView = ({ onBack }: ChatLoadingViewProps) => (
  <div className={styles.page} data-testid="chat-loading">
    <div className={styles.top}>
      <ChatTopBarButton icon="arrow_back_ios_new" label="返回" onTap={onBack} />
    </div>
    <div className={styles.loading}>
      <Spinner size={36} />
      <p>正在加载…</p>
    </div>
  </div>
)

interface ChatLoadErrorViewProps {
  message?: string
  onBack: () => void
  onRetry: () => void
}

export function ChatLoadErrorView({ message, onBack, onRetry }: ChatLoadErrorViewProps) {
  useNetworkReturn(onRetry)
  return (
    <div className={styles.page} data-testid="chat-error">
      <div className={styles.top}>
        <ChatTopBarButton icon="arrow_back_ios_new" label="返回" onTap={onBack} />
      </div>
      <section className={styles.failed} role="alert">
        <Icon name="cloud_off" size={52} />
        <p>{message || '加载失败'}</p>
        <button type="button" className={styles.retry} onClick={() => onRetry()}>
          重新加载
        </button>
      </section>
    </div>
  )
}
