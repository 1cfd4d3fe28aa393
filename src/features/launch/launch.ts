import { stateHolder } from '@/core/holders'
import { type AppLocation, type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { type Prefs, prefs } from '@/platform/prefs'
import { type Playing, playFor } from '@/ui/painters/clock'
import { checkSessionAtStart } from './index'

const HAS_SHOWN = 'has_shown_app_launch_animation'
const EVERY_TIME = 'play_app_launch_animation_every_time'

/** A decision that takes longer shows the still logo meanwhile. */
const PATIENCE_MS = 600
const INTRO_MS = 2600
const EXIT_MS = 460

export interface LaunchState {
  readonly look: 'empty' | 'logo' | 'intro'
  readonly intro: number
  readonly exit: number
}

export interface LaunchTools {
  prefs: Pick<Prefs, 'readBool' | 'write'>
  isSignedIn: () => Promise<boolean>
  open: (location: AppLocation) => void
  play: typeof playFor
}

const appTools: LaunchTools = {
  prefs,
  isSignedIn: checkSessionAtStart,
  open: router.go,
  play: playFor,
}

/** The first start of an installation, or every start where the user asked for it. */
async function shouldPlayLaunchAnimation(store: LaunchTools['prefs'] = prefs): Promise<boolean> {
  return (await store.readBool(HAS_SHOWN)) !== true || (await store.readBool(EVERY_TIME)) === true
}

export const markLaunchAnimationShown = (store: LaunchTools['prefs'] = prefs) => store.write(HAS_SHOWN, true)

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
