import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { ScreenLoadFailure } from '@/core/router/lazyScreen'
import type { FailedPageProps } from '@/core/router/PageStack'
import { askServedBuild, reloadApp } from '@/platform/servedBuild'
import { SecondaryButton } from './buttons'
import { RENEWED } from './feedback'
import { PageFrame } from './PageFrame'
import { EmptyStateView, LoadErrorView, LoadingView } from './states'
import { useNetworkReturn } from './useNetworkReturn'

/** Replaces a page (or a part that fills one) that could not be drawn or whose code did not load. */
export function FailedPage({ error, retry, leave }: Omit<FailedPageProps, 'leave'> & Partial<FailedPageProps>) {
  return (
    <PageFrame onBack={leave ?? false}>
      {error instanceof ScreenLoadFailure ? (
        <MissingCode times={error.times} retry={retry} />
      ) : (
        <LoadErrorView title="页面打开失败" message="页面出了点问题，请重试" onRetry={retry} />
      )}
    </PageFrame>
  )
}

function MissingCode({ times, retry }: Pick<ScreenLoadFailure, 'times'> & Pick<FailedPageProps, 'retry'>) {
  const [served, setServed] = useState<Awaited<ReturnType<typeof askServedBuild>> | 'asking'>('asking')
  useEffect(() => void askServedBuild().then(setServed), [])
  useRetryByItself(retry)
  if (served === 'asking') return <LoadingView />
  if (served === 'other')
    return (
      <EmptyStateView icon="system_update" title={RENEWED.title} message={RENEWED.message}>
        <SecondaryButton label={RENEWED.yes} icon="refresh" height={40} expand={false} onTap={reloadApp} />
      </EmptyStateView>
    )
  // some browsers never request a failed file again until the page is reloaded
  const tryHarder = served && times > 1 ? reloadApp : retry
  return (
    <EmptyStateView icon="cloud_off" title="页面打开失败" message="请检查网络后重试">
      <SecondaryButton label="重新加载" icon="refresh" height={40} expand={false} onTap={tryHarder} />
    </EmptyStateView>
  )
}

/** Tries to load missing code again when the network returns, and when the user comes back to the page. */
function useRetryByItself(retry: () => void) {
  const wasHidden = useRef(false)
  const tryAgain = useEffectEvent(retry)
  useNetworkReturn(retry)
  useEffect(() => {
    if (wasHidden.current) tryAgain()
    return () => {
      wasHidden.current = true
    }
  }, [])
}
