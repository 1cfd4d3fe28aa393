const BEAT = 500
const GAP = 3000

/**
 * Measures how long a busy machine has stopped this process. Time-outs that expire after such a pause say nothing about
 * the app.
 */
export function watchStandstill() {
  let lost = 0
  let last = Date.now()
  const timer = setInterval(() => {
    const gap = Date.now() - last - BEAT
    if (gap > GAP) lost += gap
    last += gap + BEAT
  }, BEAT)
  return {
    /** The total length of these pauses in milliseconds. */
    lost: () => lost,
    /** Repeats something if it failed because of such a pause. */
    async retry(run: () => Promise<void> | undefined) {
      const before = lost
      try {
        await run()
      } catch (error) {
        await new Promise((done) => setTimeout(done, 2 * BEAT))
        if (lost === before) throw error
        await run()
      }
    },
    end: () => clearInterval(timer),
  }
}
