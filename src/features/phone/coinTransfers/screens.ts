import { later, type Screens } from '@/core/router'

export default {
  '/dezIVTransfer': later(() => import('./TransferPage')),
  '/dezIVTransferDetail': later(() => import('./TransferDetailPage')),
} satisfies Screens
