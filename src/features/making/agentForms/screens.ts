import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/agentAuthoringGuide': lazyScreen(() => import('./guide/AuthoringGuidePage')),
  '/createAgent': lazyScreen(() => import('./create/CreateAgentPage')),
  '/draftPage': lazyScreen(() => import('./drafts/DraftBoxPage')),
  '/editAgent': lazyScreen(() => import('./edit/AgentEditPage')),
} satisfies Screens
