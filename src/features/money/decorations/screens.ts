import { later, type Screens } from '@/core/router'

const load = () => import('./pages')

export default {
  '/equipmentCenter': later(async () => ({ default: (await load()).DecorationCentrePage })),
  '/avatarFrameCenter': later(async () => ({ default: (await load()).AvatarFramePage })),
  '/chatBubbleCenter': later(async () => ({ default: (await load()).ChatBubblePage })),
} satisfies Screens
