import { useDeferredValue, useState } from 'react'
import { afterPaint } from '@/core/afterPaint'
import { afterFirstView, tellFirstView } from '@/core/firstView'
import { useHolder } from '@/core/holders'
import { loadWithRetries } from '@/core/loadWithRetries'
import { type Page, router, usePage, usePageHolder } from '@/core/router'
import { noticeCounts } from '@/features/notices/systemNotices'
import { exitApp } from '@/platform/phone'
import type { HomeTab } from '@/shared/homeTabs'
import { hideSnack, showSnack } from '@/ui/feedback'
import styles from './HomeShell.module.css'
import { type HomeEntry, HomeShellBar } from './HomeShellBar'
import { HomeShellTab } from './HomeShellTabs'
import { createExitHint, hasUnreadMessages } from './homeShellState'
import { keepTab, recallTab } from './keptTab'

/** After each press of the back key, the router corrects the browser's history, which would cancel an earlier exit. */
const leaveApp = () => setTimeout(exitApp, 150)

const exitHint = createExitHint({
  show: () => showSnack('再按一次退出澜汀', { seconds: 2, centred: true, testId: 'home-exit-hint' }),
  hide: hideSnack,
  leave: leaveApp,
  now: () => performance.now(),
})

async function startNotices(page: Page) {
  await afterFirstView()
  const { startHome } = await loadWithRetries(() => import('@/features/start/startup'))
  if (page.alive) startHome(page)
}

/** The page on which a signed-in user starts. */
export default function HomeShell() {
  const page = usePage()
  const [tab, setTab] = useState(() => recallTab(page))
  const [visited, setVisited] = useState<readonly HomeTab[]>([tab])
  // the bar reacts at once; showing a tab takes too long for the same frame
  const shown = useDeferredValue(tab)
  const isUnread = useHolder(noticeCounts.state, hasUnreadMessages)

  usePageHolder((page) => {
    // The oldest question is asked last, so a tab can first close something of its own, such as a search.
    page.onBack(() => {
      exitHint.press()
      return false
    })
    void startNotices(page)
  })

  function openEntry(entry: HomeEntry) {
    if (entry === tab) return
    if (entry === 'phone') return void router.push('/simPhone')
    // sending these five requests would delay the reaction to the tap
    if (entry === 'messages') afterPaint(noticeCounts.refreshSoon)
    setTab(entry)
    keepTab(page, entry)
    if (!visited.includes(entry)) setVisited([...visited, entry])
  }

  return (
    // the first picture has loaded, on whichever tab the page has opened
    <div className={styles.shell} onLoadCapture={tellFirstView}>
      {visited.map((each) => (
        <HomeShellTab key={each} tab={each} isShown={each === shown} />
      ))}
      <HomeShellBar current={tab} isUnread={isUnread} onTap={openEntry} />
    </div>
  )
}
