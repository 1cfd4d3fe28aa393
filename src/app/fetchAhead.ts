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
import { lookUpFaces } from '@/shared/talk/lookUpFaces'

/**
 * First the screens that open with a single tap on the home page: without their code they would slide in empty. The
 * login page and the legal texts must also work without a network.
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

/** The fonts in the tabs of the home page, from left to right. */
const TAB_FACES = [
  '700 13px',
  '800 21px',
  '400 12px',
  '700 14px',
  '500 16px',
  '500 13px',
  '600 15px',
  '400 10px',
  '600 24px',
  '500 12.5px',
  '600 10.5px',
  '500 10.5px',
  '600 22px',
  '400 13px',
  '400 13.5px',
  '600 18px',
  '600 20px',
  '600 17px',
  '600 13px',
  '600 12px',
  '400 10.5px',
  '500 9px',
]

/** Loads the code and fonts of some screens while the user looks at the home page. */
export function fetchScreensAhead() {
  const stop = stack.pages.watch((pages) => {
    if (!pages.some(({ arrived, location }) => arrived && location.startsWith('/home'))) return
    stop()
    setTimeout(() => {
      // offline: the screen asks for it again when it is opened
      for (const screen of WANTED_SOON) screen.ready().catch(console.debug)
      lookUpFaces(TAB_FACES)
    }, 1500)
  })
}
