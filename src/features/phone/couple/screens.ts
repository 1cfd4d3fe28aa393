import { later, type Screens } from '@/core/router'

export default {
  '/dezIVRomance': later(() => import('./RomancePage')),
} satisfies Screens
