import { stack } from '@/core/router/router'
import chatScreens from '@/features/chat/screens'

/** Most people go from the home page to a chat: its code comes while they look around. */
export function fetchChatAhead() {
  const stop = stack.pages.watch((pages) => {
    if (!pages.some(({ arrived, location }) => arrived && location.startsWith('/home'))) return
    stop()
    // offline: the chat asks for it again when it is opened
    setTimeout(() => chatScreens['/chat'].ready().catch(console.debug), 1500)
  })
}
