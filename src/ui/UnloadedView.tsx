import type { ReactNode } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { type AsyncState, useHolder, type Watchable } from '@/core/holders'
import type { IconName } from './Icon'
import { LoadErrorView, LoadingView } from './states'

interface UnloadedViewProps {
  holder: { state: Watchable<Pick<AsyncState<unknown>, 'loading' | 'error'>>; refresh(): Promise<void> }
  /** The message when the service gives no reason. */
  failedText: string
  /** above the reason */
  title?: string
  icon?: IconName
  retryLabel?: string
  /** until it is there, in place of a ring */
  waiting?: ReactNode
}

/** Shown until the data of an `asyncHolder` has arrived: a spinner, or the error with a button to try again. */
export function UnloadedView({ holder, failedText, waiting = <LoadingView />, ...look }: UnloadedViewProps) {
  const { loading, error } = useHolder(holder.state)
  if (loading || !error) return waiting
  return <LoadErrorView {...look} message={apiErrorTextOr(error, failedText)} onRetry={() => void holder.refresh()} />
}
