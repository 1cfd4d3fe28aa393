import { type AppLocation, router } from '@/core/router'
import { session } from '@/core/session'
import { nextCard } from '@/shared/recommendations/nextCard'
import { showSnack } from '@/ui/feedback'
import { shouldPlayLaunchAnimation } from './intro'

let checking: Promise<boolean> | undefined

/** Returns whether a user is signed in. Simultaneous calls share one check. */
export const checkSessionAtStart = (): Promise<boolean> => {
  checking ??= session
    .ensureSessionAtStart(() => showSnack('网络连接较慢，先进入应用，内容可能暂时无法更新'))
    .finally(() => {
      checking = undefined
    })
  return checking
}

/**
 * Loads everything that the animation needs. Called while the user reads the consent page, so that the first frame is
 * complete.
 */
export async function prepareLaunch() {
  const { fetchOpening } = await import('./LaunchScreen')
  await fetchOpening()
}

/** The launch page is skipped if the session check takes less time than this. */
const PATIENCE_MS = 300

/**
 * If there is a token, the user is most likely still signed in: loads the home page's code while the session is being
 * checked.
 */
async function prepareHome() {
  if (await session.readAccessToken()) router.prepare('/home')
}

/**
 * Returns the page that the app starts with. This is the launch page only for the animation or while a slow session
 * check runs.
 */
export async function findFirstPage(): Promise<AppLocation> {
  prepareHome().catch(console.debug)
  const checked = checkSessionAtStart().catch(() => false)
  const playsIntro = await shouldPlayLaunchAnimation().catch(() => false)
  // the home page can show a stored card while the session is being checked; if it has ended, the user has to sign in
  if (!playsIntro && (await nextCard.read())) {
    void checked.then((isValid) => (isValid ? undefined : session.signOutToLogin()))
    return '/home'
  }
  const isSignedIn = await Promise.race([
    checked,
    new Promise<undefined>((done) => setTimeout(() => done(undefined), PATIENCE_MS)),
  ])
  if (playsIntro || isSignedIn === undefined) return '/'
  return isSignedIn ? '/home' : '/loginPage'
}
