/*
 * Maps paths to pages that are imported dynamically, while `satisfies` checks the map and keeps
 * its exact keys.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/delistedChat': lazyScreen(() => import('./delisted/DelistedChatPage')),
  '/chatExport': lazyScreen(() => import('./export/ChatExportPage')),
  '/sharedChatRecord': lazyScreen(() => import('./sharedRecord/SharedRecordPage')),
  '/history': lazyScreen(() => import('./history/HistoryPage')),
} satisfies Screens
