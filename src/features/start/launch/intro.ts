import { devicePrefs, type Prefs } from '@/platform/prefs'
import { isOn, LAUNCH_ANIMATION } from '@/shared/switches'

const HAS_SHOWN = 'has_shown_app_launch_animation'

/** True at the first start after installation, and at every start if the user has switched the animation on. */
export async function shouldPlayLaunchAnimation(store: Pick<Prefs, 'readBool'> = devicePrefs): Promise<boolean> {
  return (await store.readBool(HAS_SHOWN)) !== true || isOn(LAUNCH_ANIMATION, store)
}

export const markLaunchAnimationShown = (store: Pick<Prefs, 'write'> = devicePrefs) => store.write(HAS_SHOWN, true)
