import { later, type Screens } from '@/core/router'

export default {
  '/phoneInspection': later(() => import('./PhoneInspectionPage')),
} satisfies Screens
