import { isUnmetered, onNetworkChange } from '@/platform/network'
import { devicePrefs } from '@/platform/prefs'
import { stateHolder, type Watchable } from '../holders'

const KEY = 'animated_material_autoplay'
const allowed = stateHolder(true)

/** The user's setting "动态背景自动播放". */
export const animatedBackgroundAutoplay: Watchable<boolean> = allowed

devicePrefs.readBool(KEY).then((choice) => allowed.set(choice ?? true), console.debug)

export function setAnimatedBackgroundAutoplay(value: boolean) {
  allowed.set(value)
  // if it can't be stored, the choice still counts until the app is closed
  devicePrefs.write(KEY, value).catch(console.debug)
}

/** True on Wi-Fi and cable, and where the browser doesn't say. */
export const unmeteredNetwork: Watchable<boolean> = {
  get: isUnmetered,
  watch: (tell) => onNetworkChange(() => tell(isUnmetered())),
}
