import { router } from '@/core/router'
import type { WaitingPageProps } from '@/core/router/PageStack'
import { PageFrame } from './PageFrame'
import { LoadingView } from './states'

/** In place of a page whose code is on its way: its title and the way back. Those that an app begins with have neither. */
export function WaitingPage({ title }: WaitingPageProps) {
  if (!router.canPop()) return <LoadingView />
  return (
    <PageFrame title={title} fixed>
      <LoadingView />
    </PageFrame>
  )
}
