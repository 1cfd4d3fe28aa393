const BEAT = 500
const GAP = 3000

/**
 * A busy machine may hold this process for a minute. Whatever waited for something then gives up at once afterwards,
 * which says nothing about the app.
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
    /** Milliseconds in which nothing happened. */
    lost: () => lost,
    /** Once more when it failed over a standstill. */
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
