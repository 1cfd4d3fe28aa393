import { router } from '@/core/router'
import type { WaitingPageProps } from '@/core/router/PageStack'
import { PageFrame } from './PageFrame'
import { LoadingView } from './states'

/** Shown while a page's code is loading: its title and a back button. The first pages of the app have neither. */
export function WaitingPage({ title }: WaitingPageProps) {
  if (!router.canPop()) return <LoadingView />
  return (
    <PageFrame title={title} fixed>
      <LoadingView />
    </PageFrame>
  )
}
