import { Activity, memo, useRef } from 'react'
import { useKeptLayout } from '@/core/router'
import { Boundary } from '@/core/router/PageStack'
import type { HomeTab } from '@/shared/homeTabs'
import { FailedPage } from '@/ui/FailedPage'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import styles from './HomeShell.module.css'
import { tabs } from './tabs'

const TITLES: Record<HomeTab, string> = { home: '首页', square: '广场', messages: '消息', profile: '我的' }

interface HomeShellTabProps {
  tab: HomeTab
  isShown: boolean
}

/**
 * A visited tab stays in the document and is only hidden, because rendering it again would delay the way back. `memo`:
 * a tap on the bar only renders the tabs that are shown or hidden by it.
 */
export const HomeShellTab = memo(function HomeShellTab({ tab, isShown }: HomeShellTabProps) {
  const box = useRef<HTMLDivElement>(null)
  useKeptLayout(box, !isShown)
  return (
    <div
      ref={box}
      className={styles.page}
      data-under-bar={tab === 'home' || undefined}
      data-asleep={!isShown || undefined}
    >
      <Activity mode={isShown ? 'visible' : 'hidden'}>
        <div className={styles.tab}>
          <TabContent tab={tab} />
        </div>
      </Activity>
    </div>
  )
})

function TabContent({ tab }: { tab: HomeTab }) {
  const Tab = tabs[tab]
  if (Tab)
    return (
      <Boundary failed={(error, retry) => <FailedPage error={error} retry={retry} />}>
        <Tab />
      </Boundary>
    )
  return (
    <PageFrame title={TITLES[tab]} onBack={false}>
      <EmptyStateView icon="auto_awesome" title={TITLES[tab]} message="这个页面正在准备中" />
    </PageFrame>
  )
}
