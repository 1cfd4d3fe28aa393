/*
 * Provides the two notices that replace search results: an error with a retry button, and a hint
 * that nothing was found.
 */
import { Icon } from '@/ui/Icon'
import { useNetworkReturn } from '@/ui/useNetworkReturn'
import styles from './SearchNotices.module.css'
import type { SearchTab } from './searchController'

export function SearchErrorView({ message, onRetry }: { message: string; onRetry: () => void }) {
  // The callback can run without a tap on the button, so it must not rely on an event.
  useNetworkReturn(onRetry)
  return (
    <section className={styles.error} role="alert" data-testid="search-error">
      <span className={styles.emblem}>
        <Icon name="error_outline" size={28} />
      </span>
      <h2 className={styles.title}>加载失败</h2>
      <p className={styles.message}>{message}</p>
      <button type="button" className={styles.retry} onClick={onRetry}>
        重试
      </button>
    </section>
  )
}

/**
 * The `Record` type makes the compiler demand a title for every tab, so a new SearchTab can't be
 * forgotten here.
 */
const titles: Record<SearchTab, string> = { chatAgent: '没有找到相关智能体', player: '没有找到相关玩家' }

export const SearchEmptyView = ({ tab }: { tab: SearchTab }) => (
  <section className={styles.empty} data-testid="search-empty">
    <span className={styles.emblem}>
      <Icon name="search_off" size={30} />
    </span>
    <h2 className={styles.title}>{titles[tab]}</h2>
    <p className={styles.message}>换个关键词试试吧</p>
  </section>
)
