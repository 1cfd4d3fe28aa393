import { devicePrefs, type Prefs } from '@/platform/prefs'

const HAS_SHOWN = 'has_shown_app_launch_animation'
const EVERY_TIME = 'play_app_launch_animation_every_time'

/** The first start of an installation, or every start where the user asked for it. */
export async function shouldPlayLaunchAnimation(store: Pick<Prefs, 'readBool'> = devicePrefs): Promise<boolean> {
  return (await store.readBool(HAS_SHOWN)) !== true || (await store.readBool(EVERY_TIME)) === true
}

export const markLaunchAnimationShown = (store: Pick<Prefs, 'write'> = devicePrefs) => store.write(HAS_SHOWN, true)
