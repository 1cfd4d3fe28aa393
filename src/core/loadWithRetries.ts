const FIRST_PAUSE = 2000
const LONGEST_PAUSE = 60_000

const waitOrOnline = (milliseconds: number, signal?: AbortSignal): Promise<void> =>
  new Promise((done) => {
    const end = () => {
      clearTimeout(timer)
      globalThis.removeEventListener?.('online', end)
      signal?.removeEventListener('abort', end)
      done()
    }
    const timer = setTimeout(end, milliseconds)
    globalThis.addEventListener?.('online', end)
    signal?.addEventListener('abort', end)
  })

/**
 * Loads code that the app needs although nobody taps for it. A failure is repeated until it works, so that a short
 * break of the network doesn't leave it out until the next start. The signal ends the attempts, and the promise
 * rejects.
 */
export async function loadWithRetries<T>(load: () => Promise<T>, signal?: AbortSignal): Promise<T> {
  for (let pause = FIRST_PAUSE; ; pause = Math.min(pause * 2, LONGEST_PAUSE)) {
    try {
      return await load()
    } catch (error) {
      if (!signal?.aborted) {
        console.warn(error)
        await waitOrOnline(pause, signal)
      }
      signal?.throwIfAborted()
    }
  }
}
