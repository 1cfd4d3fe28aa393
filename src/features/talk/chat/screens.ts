import { later, type Screens } from '@/core/router'

export default {
  '/chat': later(async () => {
    const page = await import('./view/ChatPage')
    page.prepareChats()
    return page
  }),
} satisfies Screens
