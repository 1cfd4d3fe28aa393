import { type AppLocation, router } from '@/core/router'
import { session } from '@/core/session'
import { nextCard } from '@/shared/recommendations/nextCard'
import { showSnack } from '@/ui/feedback'
import { shouldPlayLaunchAnimation } from './intro'

let checking: Promise<boolean> | undefined

/** Whether somebody is signed in, for whatever the app opens first. */
export const checkSessionAtStart = (): Promise<boolean> => {
  checking ??= session
    .ensureSessionAtStart(() => showSnack('网络连接较慢，先进入应用，内容可能暂时无法更新'))
    .finally(() => {
      checking = undefined
    })
  return checking
}

/** For the consent page before a first start: its animation begins with the first frame, and draws all of this. */
export async function prepareLaunch() {
  const { fetchOpening } = await import('./LaunchScreen')
  await fetchOpening()
}

/** A start that knows sooner where it leads needs no launch page. */
const PATIENCE_MS = 300

/** Who has been signed in most likely still is: home's code comes while the session is looked at or renewed. */
async function prepareHome() {
  if (await session.readAccessToken()) router.prepare('/home')
}

/** Where the app begins: at the launch page only when that has something to show. */
export async function findFirstPage(): Promise<AppLocation> {
  prepareHome().catch(console.debug)
  const checked = checkSessionAtStart().catch(() => false)
  const playsIntro = await shouldPlayLaunchAnimation().catch(() => false)
  // home has something to show while the session is renewed; a refusal still leads to the sign-in page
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
