import { lazyScreen, loadAhead, type Screens } from '@/core/router'
import { fetchFirstAgentsAhead } from '@/shared/recommendations/api'
import { tabs } from './tabs'

export default {
  // cards, their page and the frame around it come side by side, not one after the other
  '/home': lazyScreen(() => {
    fetchFirstAgentsAhead()
    loadAhead(tabs.home)
    return import('./HomeShell')
  }),
} satisfies Screens
