import { stateHolder } from '@/core/holders'
import { devicePrefs, type Prefs, watchOtherTabs } from '@/platform/prefs'
import { type DesktopApp, desktopApps } from '../phoneApps'

const KEY = 'simulated_phone_home_order'

/** Returns all apps in the saved order. Apps that aren't in it come last. */
function orderApps(saved: readonly string[]): readonly DesktopApp[] {
  const places = new Map([...new Set(saved)].map((id, place) => [id, place]))
  const placeOf = (id: string) => places.get(id) ?? places.size
  return desktopApps.toSorted((one, other) => placeOf(one.id) - placeOf(other.id))
}

/**
 * The order of the apps on the desktop. It belongs to the device, not to the user. If it can't be stored, it is kept
 * until the app is closed.
 */
export function createDesktopLayout(prefs: Prefs = devicePrefs) {
  const state = stateHolder(orderApps([]))
  let isTouched = false
  return {
    state,
    /** Loads the saved order, unless the user has already changed it. */
    async load() {
      const saved = await prefs.readTextList(KEY)
      if (saved && !isTouched) state.set(orderApps(saved))
    },
    /** Shows the order that was saved elsewhere. */
    follow: (saved: readonly string[]) => state.set(orderApps(saved)),
    async move(from: number, to: number) {
      isTouched = true
      const app = state.get()[from]
      if (app) state.set((apps) => apps.toSpliced(from, 1).toSpliced(to, 0, app))
      const order = state.get().map(({ id }) => id)
      await prefs.write(KEY, order).catch(console.debug)
    },
    async reset() {
      isTouched = true
      state.set(orderApps([]))
      await prefs.remove(KEY).catch(console.debug)
    },
  }
}

export const desktopLayout = createDesktopLayout()

// otherwise the next change here would replace the arrangement of the other tab
watchOtherTabs((key, order) => key === KEY && desktopLayout.follow(Array.isArray(order) ? order : []))
