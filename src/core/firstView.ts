import { afterPaint } from './afterPaint'

/** A first view that never comes, such as one without a network, holds up the rest for so long. */
const LONGEST_WAIT_MS = 3000

let tell = () => {}
const shown = new Promise<void>((done) => {
  tell = done
})

/** The page that the app opens with has what people came for. All that waits for it would hold up the frame that shows it. */
export const tellFirstView = () => void afterPaint(tell)

/**
 * What somebody waits for at a start goes first. Whatever can come a moment later, such as notices and counts, waits
 * here: a phone has few connections and one thread.
 */
export const afterFirstView = (): Promise<void> =>
  Promise.race([shown, new Promise<void>((done) => setTimeout(done, LONGEST_WAIT_MS))])
