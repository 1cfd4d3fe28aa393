/*
 * Maps the paths of the space to their pages, each behind a dynamic import that loads its module
 * on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIVDynamic': lazyScreen(() => import('./feed/SpacePage')),
  '/dezIVDynamicDetail': lazyScreen(() => import('./post/SpacePostPage')),
  '/dezIVDynamicPublish': lazyScreen(() => import('./composer/SpaceComposerPage')),
  '/dezIVFriendSpace': lazyScreen(() => import('./agentSpace/AgentSpacePage')),
} satisfies Screens
