import { later, type Screens } from '@/core/router'

export default {
  '/dezIVDynamic': later(() => import('./feed/SpacePage')),
  '/dezIVDynamicDetail': later(() => import('./post/SpacePostPage')),
  '/dezIVDynamicPublish': later(() => import('./composer/SpaceComposerPage')),
  '/dezIVFriendSpace': later(() => import('./agentSpace/AgentSpacePage')),
} satisfies Screens
