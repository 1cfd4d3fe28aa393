import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/chat': lazyScreen(async () => {
    const page = await import('./view/ChatPage')
    page.prepareChats()
    return page
  }),
} satisfies Screens
