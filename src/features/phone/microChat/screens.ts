import { later, type Screens } from '@/core/router'

export default {
  '/dezIVChat': later(async () => {
    const page = await import('./chat/view/MicroChatPage')
    page.prepareMicroChats()
    return page
  }),
  '/dezIVCustomStickerUpload': later(() => import('./stickers/upload/StickerUploadPage')),
} satisfies Screens
