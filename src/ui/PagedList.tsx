import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import type { PagedHolder } from '@/core/pagedHolder'
import { Tappable } from './buttons'
import { LoadingDots } from './dots'
import { Icon } from './Icon'
import styles from './PagedList.module.css'
import { findScroller } from './scroll/findScroller'
import { EmptyStateView, LoadErrorView, LoadingView } from './states'

interface PagedListProps<T> extends PagedListFooterProps<T> {
  list: PagedHolder<T>
  /** draws the rows */
  children: (items: readonly T[]) => ReactNode
  /** in place of rows when there are none; a few words will do */
  empty: ReactNode
  /** in place of rows until the first page is there */
  loading?: ReactNode
  /** in place of rows when the first page failed; without it the usual view with the service's words */
  failed?: (error: unknown, retry: () => void) => ReactNode
}

/**
 * A list that loads page by page, in each of its states; it stands in a scrolling room. Loads by itself when nobody
 * has done so yet.
 */
export function PagedList<T>({ list, children, empty, loading, failed, ...footer }: PagedListProps<T>) {
  const state = useHolder(list.state)
  const isWaiting = state.loading && state.items.length === 0
  // also when it is emptied while somebody looks at it
  useEffect(() => {
    if (isWaiting) void list.ensure()
  }, [list, isWaiting])
  const retry = () => void list.refresh()
  if (state.items.length > 0)
    return (
      <>
        {Boolean(state.error) && <RefreshFailedBanner onRetry={retry} />}
        {children(state.items)}
        <PagedListFooter list={list} {...footer} />
      </>
    )
  if (state.loading) return loading ?? <LoadingView />
  if (!state.error) return typeof empty === 'string' ? <EmptyStateView icon="inbox_outlined" title={empty} /> : empty
  if (failed) return failed(state.error, retry)
  return <LoadErrorView message={apiErrorTextOr(state.error, '请稍后重试')} retryLabel="重试" onRetry={retry} />
}

interface RefreshFailedBannerProps {
  text?: string
  onRetry: () => void
}

/**
 * Over a list whose refresh failed while it keeps what it had. It stays at the upper edge however far the list is
 * scrolled, and the rows stay where they are when it comes and goes: somebody may be about to tap one.
 */
export function RefreshFailedBanner({ text = '刷新失败，已保留上次内容', onRetry }: RefreshFailedBannerProps) {
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const scroller = findScroller(place.current)
    const height = place.current?.offsetHeight ?? 0
    if (!scroller) return
    // at the very top it takes its room: there it would hide the first row
    if (scroller.scrollTop > 0) scroller.scrollTop += height
    return () => {
      scroller.scrollTop -= height
    }
  }, [])
  return (
    <div ref={place} className={styles.atEdge}>
      <div role="alert" className={styles.banner}>
        <Icon name="error_outline" size={18} color="var(--error)" />
        <span className={styles.text}>{text}</span>
        <Tappable className={styles.retry} onTap={onRetry}>
          <Icon name="refresh" size={16} />
          重新刷新
        </Tappable>
      </div>
    </div>
  )
}

interface PagedListFooterProps<T> {
  list: Pick<PagedHolder<T>, 'state' | 'loadMore' | 'retryMore'>
  failedText?: string
  /** what it says under the last row of all */
  end?: ReactNode
  /** the list grows upwards, with its footer on top */
  upwards?: boolean
}

/**
 * Under the rows: loads the next page when it comes near, and says how that goes. It is as high in each state, so that
 * the rows stay where they are. For lists that draw themselves; `PagedList` has it already.
 */
export function PagedListFooter<T>(props: PagedListFooterProps<T>) {
  const { list, failedText = '加载失败，点击重试', end = '— 没有更多了 —', upwards } = props
  const { items, loading, loadingMore, hasMore, moreError } = useHolder(list.state)
  const canLoad = hasMore && !loading && !loadingMore && !moreError
  const near = useRef<HTMLElement>(null)
  // Few new rows leave the end in sight, and then nothing comes near anew: each answer looks again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: new rows are a new end
  useEffect(() => {
    if (!canLoad || !near.current) return
    const observer = new IntersectionObserver((entries) => {
      if (entries.some((entry) => entry.isIntersecting)) void list.loadMore()
    })
    observer.observe(near.current)
    return () => observer.disconnect()
  }, [list, canLoad, items])
  return (
    <div className={styles.footer}>
      <i ref={near} className={styles.near} data-upwards={upwards ? '' : undefined} />
      {loadingMore ? (
        <LoadingDots />
      ) : moreError ? (
        <Tappable className={styles.again} onTap={() => void list.retryMore()}>
          <Icon name="refresh" size={16} />
          {failedText}
        </Tappable>
      ) : (
        !hasMore && end
      )}
    </div>
  )
}
