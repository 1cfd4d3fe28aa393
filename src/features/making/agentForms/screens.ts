import { later, type Screens } from '@/core/router'

export default {
  '/agentAuthoringGuide': later(() => import('./guide/AuthoringGuidePage')),
  '/createAgent': later(() => import('./create/CreateAgentPage')),
  '/draftPage': later(() => import('./drafts/DraftBoxPage')),
  '/editAgent': later(() => import('./edit/AgentEditPage')),
} satisfies Screens
