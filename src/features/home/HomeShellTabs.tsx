/*
 * Draws one home tab: the component that tabs holds for it, inside a boundary that shows a failed
 * page with a retry, or a titled empty page without a back button if tabs holds none.
 */
import { Boundary } from '@/core/router/PageStack'
import type { HomeTab } from '@/shared/homeTabs'
import { FailedPage } from '@/ui/FailedPage'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { tabs } from './tabs'

const TITLES: Record<HomeTab, string> = { home: '首页', square: '广场', messages: '消息', profile: '我的' }

export function HomeShellTab({ tab }: { tab: HomeTab }) {
  const Tab = tabs[tab]
  if (Tab)
    return (
      <Boundary failed={(error, retry) => <FailedPage error={error} retry={retry} />}>
        <Tab />
      </Boundary>
    )
  return (
    <PageFrame title={TITLES[tab]} onBack={false}>
      <EmptyStateView icon="auto_awesome" title={TITLES[tab]} message="这里还没有内容" />
    </PageFrame>
  )
}
