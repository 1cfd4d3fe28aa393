import { later, type Screens } from '@/core/router'

export default {
  '/delistedChat': later(() => import('./delisted/DelistedChatPage')),
  '/chatExport': later(() => import('./export/ChatExportPage')),
  '/sharedChatRecord': later(() => import('./sharedRecord/SharedRecordPage')),
  '/history': later(() => import('./history/HistoryPage')),
} satisfies Screens
