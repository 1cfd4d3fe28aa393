import { devicePrefs } from '@/platform/prefs'
import { hashText } from './snapshotFiles'

/**
 * On phones, frames run on the app's own thread, and no check can find all HTML that blocks it. So the pages that are
 * being opened are stored here. If the app ends before they are removed again, one of them has probably blocked it:
 * next time, only their text is shown, so that the chat doesn't hang each time it is opened.
 */
const PLACE = 'html_pages_being_opened'
const OPENING_LASTS = 1500
/** If opening a page has blocked the app for so long, it counts as stuck, too. */
const STUCK_MS = 10_000

let suspects = new Set<string>()
const opening = new Map<string, ReturnType<typeof setTimeout>>()

const save = () => void devicePrefs.write(PLACE, [...suspects, ...opening.keys()])

void devicePrefs.readTextList(PLACE).then((keys = []) => {
  suspects = new Set(keys)
})

const forget = (key: string) => {
  clearTimeout(opening.get(key))
  opening.delete(key)
}

/**
 * In the background, the system may end the app at any time, and timers are late. Neither means that a page is stuck.
 */
function calmDown() {
  if (opening.size === 0) return
  for (const key of [...opening.keys()]) forget(key)
  save()
}
globalThis.addEventListener?.('pagehide', calmDown)
globalThis.document?.addEventListener('visibilitychange', calmDown)

export const stuckPages = {
  has: (html: string) => suspects.size > 0 && suspects.has(hashText(html)),
  noteOpening(html: string) {
    const key = hashText(html)
    const start = performance.now()
    forget(key)
    const end = () => {
      forget(key)
      if (performance.now() - start > STUCK_MS) suspects.add(key)
      save()
    }
    opening.set(key, setTimeout(end, OPENING_LASTS))
    save()
  },
  /** Call this when the user wants to see the page anyway. */
  trust(html: string) {
    suspects.delete(hashText(html))
    save()
  },
}
