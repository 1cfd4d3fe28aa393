import { stack } from '@/core/router/router'
import chatScreens from '@/features/chat/screens'
import discoverTabs from '@/features/discover/homeTabs'
import legalScreens from '@/features/legal/screens'
import signInScreens from '@/features/signIn/screens'

/**
 * Most people go from the home page to a chat or look into the square. Signing out must lead somewhere without a
 * network too, and the legal texts are to be read without one.
 */
const WANTED_SOON = [
  chatScreens['/chat'],
  discoverTabs.square,
  signInScreens['/loginPage'],
  legalScreens['/userAgreement'],
  legalScreens['/contactUs'],
]

/** Loads the code of some screens while people look around on the home page. */
export function fetchScreensAhead() {
  const stop = stack.pages.watch((pages) => {
    if (!pages.some(({ arrived, location }) => arrived && location.startsWith('/home'))) return
    stop()
    setTimeout(() => {
      // offline: the screen asks for it again when it is opened
      for (const screen of WANTED_SOON) screen.ready().catch(console.debug)
    }, 1500)
  })
}
