import { userPrefs } from '@/core/userPrefs'
import { devicePrefs, type Prefs } from '@/platform/prefs'

/** A switch of the settings that this device keeps. */
export interface StoredSwitch {
  readonly key: string
  /** How it stands until somebody moves it. */
  readonly first: boolean
  /** One for each user; the others are the phone's own. */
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
