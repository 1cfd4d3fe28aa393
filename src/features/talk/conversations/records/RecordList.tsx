import type { ReactElement, ReactNode } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import type { PagedHolder } from '@/core/pagedHolder'
import { SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PagedListFooter } from '@/ui/PagedList'
import { Spinner } from '@/ui/Spinner'
import { useNetworkReturn } from '@/ui/useNetworkReturn'
import styles from './RecordList.module.css'

interface RecordListProps<T> {
  /** Newest first. */
  list: PagedHolder<T>
  children: (message: T) => ReactElement
  /** Shown if there are no messages. */
  empty: string
  /** Turns an error into text. A string is only used for errors without a message of their own. */
  failure: string | ((error: unknown) => string)
  /** Shown above the oldest message. */
  end: ReactNode
  testId: string
}

/** Shows old messages with the newest one at the bottom. Older ones are loaded above it. */
export function RecordList<T>({ list, children, empty, failure, end, testId }: RecordListProps<T>) {
  const { items, loading, error } = useHolder(list.state)
  const retry = () => void list.refresh()
  useNetworkReturn(() => error && retry())
  if (items.length > 0)
    return (
      <div className={styles.list} data-testid={`${testId}-list`}>
        {items.map(children)}
        <PagedListFooter list={list} upwards end={end} />
      </div>
    )
  if (loading)
    return (
      <div className={styles.nothing}>
        <Spinner size={22} />
      </div>
    )
  if (!error)
    return (
      <p className={styles.nothing} data-testid={`${testId}-empty`}>
        {empty}
      </p>
    )
  return (
    <div className={styles.nothing}>
      <Icon name="cloud_off" size={30} color="var(--text-dim)" />
      <p data-testid={`${testId}-error`}>
        {typeof failure === 'string' ? apiErrorTextOr(error, failure) : failure(error)}
      </p>
      <SecondaryButton label="重试" height={40} expand={false} onTap={retry} />
    </div>
  )
}
