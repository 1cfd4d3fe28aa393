/*
 * Maps the bill page's route to its lazily loaded screen.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/assetLedger': lazyScreen(() => import('./AssetLedgerPage')),
} satisfies Screens
