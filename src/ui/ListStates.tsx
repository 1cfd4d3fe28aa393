import styles from './ListStates.module.css'
import { Spinner } from './Spinner'
import { LoadErrorView } from './states'
import { cleanErrorText } from './text/cleanErrorText'

/** Under a list that is loaded page by page. */
export function ListFooter({ loadingMore, hasMore }: { loadingMore: boolean; hasMore: boolean }) {
  if (!hasMore) return <p className={styles.end}>— 没有更多了 —</p>
  return (
    loadingMore && (
      <div className={styles.more}>
        <Spinner size={20} />
      </div>
    )
  )
}

/** In place of a list whose first page failed. */
export function ListLoadError({ errorText, onRetry }: { errorText: string | undefined; onRetry: () => void }) {
  const title = '加载失败'
  const detail = cleanErrorText(errorText, title)
  return <LoadErrorView message={detail === title ? undefined : detail} retryLabel="重试" onRetry={onRetry} />
}
