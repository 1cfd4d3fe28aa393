import { lazyScreen, loadAhead, type Screens } from '@/core/router'
import { fetchFirstAgentsAhead } from '@/shared/recommendations/api'
import { tabs } from './tabs'

export default {
  // loads the cards, their tab and the page around it at the same time
  '/home': lazyScreen(() => {
    fetchFirstAgentsAhead()
    loadAhead(tabs.home)
    return import('./HomeShell')
  }),
} satisfies Screens
