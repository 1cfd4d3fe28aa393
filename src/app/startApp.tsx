import { createRoot } from 'react-dom/client'
import { afterFirstView, tellFirstView } from '@/core/firstView'
import { loadWithRetries } from '@/core/loadWithRetries'
import { clearMediaCaches } from '@/core/media/cachedMediaFile'
import { keepPictures } from '@/core/media/keepPictures'
import { followOtherTabs } from '@/core/otherTabs'
import { router } from '@/core/router'
import { followInHistory } from '@/core/router/browserHistory'
import { stack } from '@/core/router/router'
import { session } from '@/core/session'
import { connectSignIn, readCachedLoginOptions } from '@/features/account/signIn'
import { showPhoneAppearance } from '@/features/phone/desktop/appearance'
import { checkSessionAtStart, findFirstPage } from '@/features/start/launch'
import { usageReminder } from '@/features/start/startup/usageReminder'
import { devicePrefs } from '@/platform/prefs'
import { connectPrompts } from '@/shared/connectPrompts'
import { forgetPagePictures } from '@/shared/frames/pagePictures'
import { sendWaiting } from '@/shared/microChat/sendWaiting'
import { showSnack } from '@/ui/feedback'
import { loadAllIcons } from '@/ui/Icon'
import { LoadingView } from '@/ui/states'
import { AppRoot } from './AppRoot'
import { passConsentGate } from './consentGate'
import { fetchScreensAhead } from './fetchAhead'
import { createRouteEntries, missingEntry } from './routeEntries'

/** Pages that can be opened by their address without signing in. */
const OPEN_TO_ALL = ['/', '/guide', '/loginPage', '/forgotPassword', '/userAgreement', '/privacyPolicy']
const isOpenToAll = (path: string) => OPEN_TO_ALL.includes(path) || path.startsWith('/legal/')

/** Whether an address may be opened. "/" looks for a session by itself and shows the launch screen meanwhile. */
async function checkSession(path: string): Promise<boolean> {
  if (isOpenToAll(path)) return true
  const slow = setTimeout(() => void router.pushPage(<LoadingView />), 300)
  try {
    return await checkSessionAtStart()
  } finally {
    clearTimeout(slow)
  }
}

/** How long an inner page usually needs to show its content after a reload. */
const INNER_PAGE_MS = 1000

/** Opens the page in the address bar and, after a reload, restores the pages below it. */
async function openAddress({ pathname, search }: Location) {
  if (pathname === '/' || !(await checkSession(pathname))) return stack.openAddress(await findFirstPage())
  const isSignedIn = Boolean(await session.readAccessToken())
  // without a signed-in user, no pages from before the reload may be restored
  if (!isSignedIn) stack.inherit([])
  if (!stack.reopen()) stack.openAddress(pathname + search)
  // only the home page calls `tellFirstView` itself, and signing in leads there
  if (isSignedIn && pathname !== '/home') setTimeout(tellFirstView, INNER_PAGE_MS)
}

/** Starts the app. The order of the steps matters. */
export async function startApp(root: HTMLElement) {
  createRoot(root).render(<AppRoot />)
  followInHistory(stack, window)
  // No request may be sent before the user has accepted the current terms.
  await passConsentGate()

  void usageReminder.start()
  showPhoneAppearance()
  connectPrompts()
  connectSignIn()
  void readCachedLoginOptions()
  session.onSignedOut = (isBanned) => {
    // a late answer must not reset the login page while the user is typing
    if (stack.layers()[0]?.location === '/loginPage') return
    router.go('/loginPage')
    // the login page itself shows a ban
    if (!isBanned) showSnack('登录状态已失效，请重新登录')
  }
  session.onUserChange((userId) => {
    // pages from before a reload belong to the last user
    stack.inherit([])
    forgetPagePictures()
    // unsent text is kept, encrypted, until the user signs in again; pictures can be loaded again
    if (!userId) clearMediaCaches().catch(console.debug)
  })
  followOtherTabs()
  stack.setRoutes(createRouteEntries(), missingEntry)
  fetchScreensAhead()
  await openAddress(window.location)
  await afterFirstView()
  void keepPictures()
  void devicePrefs.sealAll()
  void sendWaiting()
  // loads the icons before a sheet needs them, so that they also appear without a network
  setTimeout(loadAllIcons, 3000)
  const { startNotices, followSharedLaunches } = await loadWithRetries(() => import('@/features/start/startup'))
  startNotices()
  followSharedLaunches()
}
