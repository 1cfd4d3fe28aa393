import { useEffect, useEffectEvent, useRef } from 'react'
import { ScreenLoadFailure } from '@/core/router/later'
import type { FailedPageProps } from '@/core/router/PageStack'
import { PageFrame } from './PageFrame'
import { LoadErrorView } from './states'

/** In place of a page, or of a part that fills one, that could not be drawn or whose code did not load. */
export function FailedPage({ error, retry, leave }: Omit<FailedPageProps, 'leave'> & Partial<FailedPageProps>) {
  const loadFailure = error instanceof ScreenLoadFailure ? error : undefined
  // A second failure with a network means that this version of the app is gone from the server.
  const isOutdated = loadFailure !== undefined && loadFailure.times > 1 && navigator.onLine
  useRetryByItself(retry, loadFailure !== undefined)
  return (
    <PageFrame onBack={leave ?? false}>
      <LoadErrorView
        title="页面打开失败"
        message={loadFailure ? '请检查网络后重试' : '页面出了点问题，请重试'}
        onRetry={isOutdated ? () => window.location.reload() : retry}
      />
    </PageFrame>
  )
}

/** Missing code is asked for again when the network returns, and when somebody comes back to the page. */
function useRetryByItself(retry: () => void, isWanted: boolean) {
  const wasHidden = useRef(false)
  const tryAgain = useEffectEvent(retry)
  useEffect(() => {
    if (!isWanted) return
    const onReturn = () => tryAgain()
    if (wasHidden.current) onReturn()
    window.addEventListener('online', onReturn)
    return () => {
      wasHidden.current = true
      window.removeEventListener('online', onReturn)
    }
  }, [isWanted])
}
