import { userPrefs } from '@/core/userPrefs'
import { devicePrefs, type Prefs } from '@/platform/prefs'

/** A switch in the settings that is stored on this device. */
export interface StoredSwitch {
  readonly key: string
  /** The default value. */
  readonly first: boolean
  /** Set if each user has their own value. Otherwise all users of the device share it. */
  readonly isPersonal?: true
}

type SwitchStore = Pick<Prefs, 'readBool' | 'write'>

export const LAUNCH_ANIMATION: StoredSwitch = { key: 'play_app_launch_animation_every_time', first: false }
export const PERSONAL_RECOMMENDATIONS: StoredSwitch = {
  key: 'personalized_recommendation_enabled',
  first: true,
  isPersonal: true,
}

export const storeOf = ({ isPersonal }: StoredSwitch): SwitchStore => (isPersonal ? userPrefs() : devicePrefs)

export async function isOn(which: StoredSwitch, store: Pick<SwitchStore, 'readBool'> = storeOf(which)) {
  return (await store.readBool(which.key)) ?? which.first
}
