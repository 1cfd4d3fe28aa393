import { devicePrefs } from '@/platform/prefs'
import { hashText } from './snapshotFiles'

/**
 * Frames draw with the app's own thread, and no check of a text foresees all that can keep that busy. So the pages that
 * are being opened are noted down. If the app ends before it could cross them out, one of them has stopped it: the next
 * time their words stand in, and the chat isn't stopped again each time it opens.
 */
const PLACE = 'html_pages_being_opened'
const OPENING_LASTS = 1500
/** Whoever waited so long has sat before an app that didn't answer. */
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

/** An app in the background may end at any time, and its timers come late: neither tells anything of a page. */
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
  /** The reader wants to see it all the same. */
  trust(html: string) {
    suspects.delete(hashText(html))
    save()
  },
}
