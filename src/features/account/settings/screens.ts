/*
 * Maps the settings paths to pages whose modules are loaded through dynamic imports.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/setting': lazyScreen(() => import('./SettingsPage')),
  '/setting/emergencyContact': lazyScreen(() => import('./EmergencyContactPage')),
  '/setting/modelDisclosure': lazyScreen(() => import('./ModelDisclosurePage')),
} satisfies Screens
