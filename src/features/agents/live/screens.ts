import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/liveRoom': lazyScreen(() => import('./view/LiveRoomScreen')),
} satisfies Screens
