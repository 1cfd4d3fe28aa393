import { afterPaint } from './afterPaint'

/** After this time the rest begins anyway, for example when the first page can't load without a network. */
const LONGEST_WAIT_MS = 3000

let tell = () => {}
const shown = new Promise<void>((done) => {
  tell = done
})

/** Called by the first page when it shows its content. The rest waits for that frame, or it would hold it up. */
export const tellFirstView = () => void afterPaint(tell)

/**
 * Resolves when the first page shows its content. Whatever isn't needed for it, such as notices and counts, waits for
 * this: a phone has few connections and one thread.
 */
export const afterFirstView = (): Promise<void> =>
  Promise.race([shown, new Promise<void>((done) => setTimeout(done, LONGEST_WAIT_MS))])
