/*
 * Maps the three decoration paths to pages that are loaded on demand through one shared import of
 * the same module.
 */
import { lazyScreen, type Screens } from '@/core/router'

const load = () => import('./pages')

export default {
  '/equipmentCenter': lazyScreen(async () => ({ default: (await load()).DecorationCentrePage })),
  '/avatarFrameCenter': lazyScreen(async () => ({ default: (await load()).AvatarFramePage })),
  '/chatBubbleCenter': lazyScreen(async () => ({ default: (await load()).ChatBubblePage })),
} satisfies Screens
