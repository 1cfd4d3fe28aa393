import { later, type Screens } from '@/core/router'

export default {
  '/assetLedger': later(() => import('./AssetLedgerPage')),
} satisfies Screens
