import { later, type Screens } from '@/core/router'

export default {
  '/globalSetting': later(() => import('./PersonaListPage')),
  '/modelPersonSetting': later(() => import('./AgentPersonaPage')),
} satisfies Screens
