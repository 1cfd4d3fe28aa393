import { stateHolder } from '@/core/holders'
import { type AppLocation, type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { devicePrefs, type Prefs } from '@/platform/prefs'
import { type Playing, playFor } from '@/ui/painters/clock'
import { checkSessionAtStart } from './index'
import { markLaunchAnimationShown, shouldPlayLaunchAnimation } from './intro'

/** If it takes longer to find the next page, the still logo is shown meanwhile. */
const PATIENCE_MS = 600
const INTRO_MS = 2600
/** The next page's code is loaded during the animation, but not during its first frames. */
const PREPARE_AFTER_MS = 400

export interface LaunchState {
  readonly look: 'empty' | 'logo' | 'intro'
  readonly intro: number
}

export interface LaunchTools {
  prefs: Pick<Prefs, 'readBool' | 'write'>
  isSignedIn: () => Promise<boolean>
  open: (location: AppLocation) => void
  /** Opens a page under the launch page, which then fades away. */
  fadeTo: (location: AppLocation) => void
  prepare: (location: AppLocation) => void
  play: typeof playFor
}

const appTools: LaunchTools = {
  prefs: devicePrefs,
  isSignedIn: checkSessionAtStart,
  open: router.go,
  fadeTo: router.fadeTo,
  prepare: router.prepare,
  play: playFor,
}

const orNo = (answer: Promise<boolean>) => answer.catch(() => false)

/**
 * Finds the next page, plays the intro if it is due, and leaves the launch page exactly once. If the storage or the
 * service fails, the user still gets to the next page.
 */
export function startLaunch(page: Pick<Page, 'alive' | 'onClose'>, tools = appTools) {
  const state = stateHolder<LaunchState>({ look: 'empty', intro: 0 })
  let nextRoute: AppLocation = '/loginPage'
  let hasLeft = false
  let intro: Playing | undefined

  const patience = setTimeout(() => state.patch({ look: 'logo' }), PATIENCE_MS)
  page.onClose(() => {
    clearTimeout(patience)
    intro?.stop()
  })

  function leave(open: (location: AppLocation) => void) {
    if (!page.alive || hasLeft) return
    hasLeft = true
    open(nextRoute)
  }

  async function decideLaunch() {
    const [playsIntro, isSignedIn] = await Promise.all([
      orNo(shouldPlayLaunchAnimation(tools.prefs)),
      orNo(tools.isSignedIn()),
    ])
    if (!page.alive) return
    nextRoute = isSignedIn ? '/home' : '/loginPage'
    if (!playsIntro) return leave(tools.open)
    await markLaunchAnimationShown(tools.prefs).catch(() => {})
    if (!page.alive) return
    clearTimeout(patience)
    state.patch({ look: 'intro' })
    const preparing = setTimeout(() => tools.prepare(nextRoute), PREPARE_AFTER_MS)
    page.onClose(() => clearTimeout(preparing))
    intro = tools.play(INTRO_MS, (progress) => state.patch({ intro: progress }))
    await intro.finished
    // a slow phone takes long to draw the next page: meanwhile, the last frame of the intro stays visible
    leave(tools.fadeTo)
  }

  void decideLaunch()

  return {
    state,
    skipIntro() {
      if (state.get().look !== 'intro' || hasLeft) return
      haptic('selection')
      intro?.stop()
    },
  }
}
