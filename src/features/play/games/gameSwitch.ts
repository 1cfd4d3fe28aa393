import { stateHolder, type Watchable } from '@/core/holders'
import { userPrefs } from '@/core/userPrefs'

export interface GameSwitch {
  readonly isOn: Watchable<boolean>
  /** Resolves when `isOn` has the stored value. */
  readonly ready: Promise<void>
  toggle(): void
}

/** A stored setting for music or another sound. It is on until the user turns it off. */
export function createGameSwitch(preferenceKey: string): GameSwitch {
  const prefs = userPrefs()
  const isOn = stateHolder(true)
  let isChosen = false
  const read = async () => {
    const kept = await prefs.readBool(preferenceKey)
    if (!isChosen) isOn.set(kept ?? true)
  }
  return {
    isOn,
    ready: read().catch(console.error),
    toggle() {
      isChosen = true
      isOn.set((on) => !on)
      prefs.write(preferenceKey, isOn.get()).catch(console.error)
    },
  }
}
