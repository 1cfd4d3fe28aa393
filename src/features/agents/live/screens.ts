import { later, type Screens } from '@/core/router'

export default {
  '/liveRoom': later(() => import('./view/LiveRoomScreen')),
} satisfies Screens
