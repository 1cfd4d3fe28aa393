import { useEffect, useRef } from 'react'
import { Tappable } from './buttons'
import { Icon } from './Icon'
import styles from './ListStates.module.css'
import { Spinner } from './Spinner'
import { LoadErrorView } from './states'
import { cleanErrorText } from './text/cleanErrorText'

interface ListFooterProps {
  /** what is listed: each time it changes and its end is in sight, `onMore` runs */
  rows: unknown
  loadingMore: boolean
  hasMore: boolean
  /** asks for the next page, also after it failed */
  onMore: () => void
  /** the next page didn't come */
  failed?: boolean
  failedText?: string
  /** what it says under the last row of all */
  end?: string
}

/** Under a list that is loaded page by page. It is as high in each state, so that the rows stay where they are. */
export function ListFooter(props: ListFooterProps) {
  const { rows, loadingMore, hasMore, onMore, failed } = props
  const { failedText = '加载失败，点击重试', end = '— 没有更多了 —' } = props
  return (
    <>
      <ListEnd rows={rows} onSeen={onMore} />
      <div className={styles.footer}>
        {loadingMore ? (
          <Spinner size={20} />
        ) : failed ? (
          <Tappable className={styles.retry} onTap={onMore}>
            <Icon name="refresh" size={16} />
            {failedText}
          </Tappable>
        ) : (
          !hasMore && end
        )}
      </div>
    </>
  )
}

/** In place of a list whose first page failed. */
export function ListLoadError({ errorText, onRetry }: { errorText: string | undefined; onRetry: () => void }) {
  const title = '加载失败'
  const detail = cleanErrorText(errorText, title)
  return <LoadErrorView message={detail === title ? undefined : detail} retryLabel="重试" onRetry={onRetry} />
}

/**
 * Stands after the rows of a list with a footer of its own. Few of them leave nothing to scroll, and so no scrolling that would ask for more: each time
 * they change and their end is in sight, `onSeen` runs. A failed page leaves them as they are and so isn't repeated.
 */
export function ListEnd({ rows, onSeen }: { rows: unknown; onSeen: () => void }) {
  const end = useRef<HTMLDivElement>(null)
  const newest = useRef(onSeen)
  newest.current = onSeen
  // biome-ignore lint/correctness/useExhaustiveDependencies: new rows are a new end
  useEffect(() => {
    if (!end.current) return
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && newest.current())
    observer.observe(end.current)
    return () => observer.disconnect()
  }, [rows])
  return <div ref={end} />
}
