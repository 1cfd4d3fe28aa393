/*
 * Maps the messenger's routes to page modules that are imported on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/dezIV': lazyScreen(() => import('./list/view/MicroChatListPage')),
  '/dezIVChat': lazyScreen(async () => {
    // The preparation runs before the module is handed on, so the page isn't drawn without it.
    const page = await import('./chat/view/MicroChatPage')
    page.prepareMicroChats()
    return page
  }),
  '/dezIVChatArchive': lazyScreen(() => import('./archives/ChatArchivesPage')),
  '/dezIVCustomStickerUpload': lazyScreen(() => import('./stickers/upload/StickerUploadPage')),
} satisfies Screens
