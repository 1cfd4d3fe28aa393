import { stack } from '@/core/router/router'
import legalScreens from '@/features/account/legal/screens'
import signInScreens from '@/features/account/signIn/screens'
import agentPageScreens from '@/features/agents/agentPage/screens'
import discoverTabs from '@/features/home/discover/homeTabs'
import searchScreens from '@/features/home/search/screens'
import profileTabs from '@/features/people/profileTab/homeTabs'
import desktopScreens from '@/features/phone/desktop/screens'
import chatScreens from '@/features/talk/chat/screens'
import conversationTabs from '@/features/talk/conversations/homeTabs'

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
  desktopScreens['/simPhone'],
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
