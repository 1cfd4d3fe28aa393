import { asyncHolder } from '@/core/holders'
import { devicePrefs, type Prefs } from '@/platform/prefs'
import { setPhoneNight } from '@/ui/look'

export interface AppearanceSettings {
  readonly isNight: boolean
  /** True if the user has chosen the classic desktop, which is the old design. */
  readonly isClassic: boolean
}

const NIGHT = 'simulated_phone.appearance.night_mode'
const CLASSIC = 'simulated_phone.appearance.classic_desktop'

/** The settings belong to the device, not to the user. */
export function createAppearance(prefs: Prefs = devicePrefs) {
  const settings = asyncHolder<AppearanceSettings>(async () => ({
    isNight: (await prefs.readBool(NIGHT)) ?? false,
    isClassic: (await prefs.readBool(CLASSIC)) ?? false,
  }))
  return {
    state: settings.state,
    ensure: settings.ensure,
    /** The change is visible at once. If it can't be stored, it is undone. */
    async change(fields: Partial<AppearanceSettings>) {
      await settings.ensure()
      const old = settings.state.get().value ?? { isNight: false, isClassic: false }
      const next = { ...old, ...fields }
      if (next.isNight === old.isNight && next.isClassic === old.isClassic) return
      settings.set(next)
      try {
        // the other one may have been changed in another tab
        if (next.isNight !== old.isNight) await prefs.write(NIGHT, next.isNight)
        if (next.isClassic !== old.isClassic) await prefs.write(CLASSIC, next.isClassic)
      } catch (error) {
        settings.set(old)
        throw error
      }
    },
  }
}

export const appearance = createAppearance()

/** Call this when the app starts, because other pages also contain parts of the phone. */
export function showPhoneAppearance() {
  appearance.state.watch(({ value }) => setPhoneNight(value?.isNight ?? false))
  void appearance.ensure()
}
