import { later, type Screens } from '@/core/router'

export default {
  '/setting': later(() => import('./SettingsPage')),
  '/setting/emergencyContact': later(() => import('./EmergencyContactPage')),
  '/setting/modelDisclosure': later(() => import('./ModelDisclosurePage')),
} satisfies Screens
