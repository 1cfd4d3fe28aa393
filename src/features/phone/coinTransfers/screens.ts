import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIVTransfer': lazyScreen(() => import('./TransferPage')),
  '/dezIVTransferDetail': lazyScreen(() => import('./TransferDetailPage')),
} satisfies Screens
