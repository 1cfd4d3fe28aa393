import { later, type Screens } from '@/core/router'

export default {
  '/delistedChat': later(() => import('./DelistedChatPage')),
  '/chatExport': later(() => import('./ChatExportPage')),
  '/sharedChatRecord': later(() => import('./SharedRecordPage')),
  '/history': later(() => import('./HistoryPage')),
} satisfies Screens
