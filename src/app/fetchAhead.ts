import { stack } from '@/core/router/router'
import agentPageScreens from '@/features/agentPage/screens'
import chatScreens from '@/features/chat/screens'
import conversationTabs from '@/features/conversations/homeTabs'
import discoverTabs from '@/features/discover/homeTabs'
import legalScreens from '@/features/legal/screens'
import profileTabs from '@/features/profileTab/homeTabs'
import searchScreens from '@/features/search/screens'
import signInScreens from '@/features/signIn/screens'

/**
 * First what a single tap on the home page opens: without its code it would slide in empty. Signing out must lead
 * somewhere without a network too, and the legal texts are to be read without one.
 */
const WANTED_SOON = [
  chatScreens['/chat'],
  discoverTabs.square,
  conversationTabs.messages,
  profileTabs.profile,
  agentPageScreens['/modelInfo'],
  searchScreens['/searchPage'],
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
