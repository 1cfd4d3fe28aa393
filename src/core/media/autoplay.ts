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
  // the choice holds for this run even when it can't be kept
  devicePrefs.write(KEY, value).catch(console.debug)
}

/** True on Wi-Fi and cable, and where nobody knows. */
export const unmeteredNetwork: Watchable<boolean> = {
  get: isUnmetered,
  watch: (tell) => onNetworkChange(() => tell(isUnmetered())),
}
