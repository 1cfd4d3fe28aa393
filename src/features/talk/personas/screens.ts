import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/globalSetting': lazyScreen(() => import('./PersonaListPage')),
  '/modelPersonSetting': lazyScreen(() => import('./AgentPersonaPage')),
} satisfies Screens
