import { later, type Screens } from '@/core/router'

export default {
  '/dezIV': later(() => import('./list/view/MicroChatListPage')),
  '/dezIVChat': later(async () => {
    const page = await import('./chat/view/MicroChatPage')
    page.prepareMicroChats()
    return page
  }),
  '/dezIVChatArchive': later(() => import('./archives/ChatArchivesPage')),
  '/dezIVCustomStickerUpload': later(() => import('./stickers/upload/StickerUploadPage')),
} satisfies Screens
