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
import { useNetworkReturn } from './useNetworkReturn'

interface PagedListProps<T> extends PagedListFooterProps<T> {
  list: PagedHolder<T>
  /** draws the rows */
  children: (items: readonly T[]) => ReactNode
  /** shown when there are no rows; a short text is enough */
  empty: ReactNode
  /** shown until the first page has arrived */
  loading?: ReactNode
  /** shown when the first page failed; by default a view with the service's message */
  failed?: (error: unknown, retry: () => void) => ReactNode
}

/**
 * Draws a list that loads page by page, in all its states. It must be inside a scrolling element. It loads the first
 * page if nobody has done so yet.
 */
export function PagedList<T>({ list, children, empty, loading, failed, ...footer }: PagedListProps<T>) {
  const state = useHolder(list.state)
  const isWaiting = state.loading && state.items.length === 0
  // also when the list is reset while it is visible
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
 * Shown above a list when a refresh failed and the old rows are still there. It stays at the upper edge when the list
 * scrolls, and the rows don't move when it appears or disappears: the user may be about to tap one.
 */
export function RefreshFailedBanner({ text = '刷新失败，已保留上次内容', onRetry }: RefreshFailedBannerProps) {
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const scroller = findScroller(place.current)
    const height = place.current?.offsetHeight ?? 0
    if (!scroller) return
    // at the top of the list it pushes the rows down, because it would hide the first one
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
  /** the text below the last row */
  end?: ReactNode
  /** for lists that grow upwards, with this footer at the top */
  upwards?: boolean
}

/**
 * Loads the next page when the user comes near the end, and shows the progress. Its height is the same in every state,
 * so that the rows don't move. For lists that draw their own rows; `PagedList` already contains it.
 */
export function PagedListFooter<T>(props: PagedListFooterProps<T>) {
  const { list, failedText = '加载失败，点击重试', end = '— 没有更多了 —', upwards } = props
  const { items, loading, loadingMore, hasMore, moreError } = useHolder(list.state)
  const canLoad = hasMore && !loading && !loadingMore && !moreError
  useNetworkReturn(() => moreError && void list.retryMore())
  const near = useRef<HTMLElement>(null)
  // If only few rows arrive, the end stays visible and the observer doesn't fire again: so each answer makes a new one.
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
