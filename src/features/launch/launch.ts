import { stateHolder } from '@/core/holders'
import { type AppLocation, type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { devicePrefs, type Prefs } from '@/platform/prefs'
import { type Playing, playFor } from '@/ui/painters/clock'
import { checkSessionAtStart } from './index'
import { markLaunchAnimationShown, shouldPlayLaunchAnimation } from './intro'

/** A decision that takes longer shows the still logo meanwhile. */
const PATIENCE_MS = 600
const INTRO_MS = 2600
const EXIT_MS = 460
/** The next page's code comes while the animation runs, but not while its first frames are made. */
const PREPARE_AFTER_MS = 400

export interface LaunchState {
  readonly look: 'empty' | 'logo' | 'intro'
  readonly intro: number
  readonly exit: number
}

export interface LaunchTools {
  prefs: Pick<Prefs, 'readBool' | 'write'>
  isSignedIn: () => Promise<boolean>
  open: (location: AppLocation) => void
  prepare: (location: AppLocation) => void
  play: typeof playFor
}

const appTools: LaunchTools = {
  prefs: devicePrefs,
  isSignedIn: checkSessionAtStart,
  open: router.go,
  prepare: router.prepare,
  play: playFor,
}

const orNo = (answer: Promise<boolean>) => answer.catch(() => false)

/**
 * Finds out where the app begins, plays the intro where it is due, and leaves the launch page once, however many
 * ends and taps ask for it. Neither a failing store nor a failing service keeps the user here.
 */
export function startLaunch(page: Pick<Page, 'alive' | 'onClose'>, tools = appTools) {
  const state = stateHolder<LaunchState>({ look: 'empty', intro: 0, exit: 0 })
  let nextRoute: AppLocation = '/loginPage'
  let hasLeft = false
  let intro: Playing | undefined
  let exit: Playing | undefined

  const patience = setTimeout(() => state.patch({ look: 'logo' }), PATIENCE_MS)
  page.onClose(() => {
    clearTimeout(patience)
    intro?.stop()
    exit?.stop()
  })

  function leave() {
    if (!page.alive || hasLeft) return
    hasLeft = true
    tools.open(nextRoute)
  }

  async function finishLaunch() {
    if (!page.alive || hasLeft || exit) return
    exit = tools.play(EXIT_MS, (progress) => state.patch({ exit: progress }))
    await exit.finished
    leave()
  }

  async function decideLaunch() {
    const [playsIntro, isSignedIn] = await Promise.all([
      orNo(shouldPlayLaunchAnimation(tools.prefs)),
      orNo(tools.isSignedIn()),
    ])
    if (!page.alive) return
    nextRoute = isSignedIn ? '/home' : '/loginPage'
    if (!playsIntro) return leave()
    await markLaunchAnimationShown(tools.prefs).catch(() => {})
    if (!page.alive) return
    clearTimeout(patience)
    state.patch({ look: 'intro' })
    const preparing = setTimeout(() => tools.prepare(nextRoute), PREPARE_AFTER_MS)
    page.onClose(() => clearTimeout(preparing))
    intro = tools.play(INTRO_MS, (progress) => state.patch({ intro: progress }))
    await intro.finished
    await finishLaunch()
  }

  void decideLaunch()

  return {
    state,
    skipIntro() {
      if (state.get().look !== 'intro' || hasLeft || exit) return
      haptic('selection')
      intro?.stop()
      void finishLaunch()
    },
  }
}
