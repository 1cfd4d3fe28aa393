import { useCallback, useSyncExternalStore } from 'react'

const secondsUntil = (time: number) => Math.max(0, Math.ceil((time - Date.now()) / 1000))

/**
 * Returns what `read` makes of the remaining seconds, and updates it until the time is over. This uses the clock,
 * because timers stop while the screen is off.
 */
export function useTimeLeft<T extends string | number | boolean>(until: number, read: (seconds: number) => T): T {
  const watch = useCallback(
    (tell: () => void) => {
      if (secondsUntil(until) === 0) return () => {}
      const timer = setInterval(() => {
        if (secondsUntil(until) === 0) clearInterval(timer)
        tell()
      }, 1000)
      return () => clearInterval(timer)
    },
    [until],
  )
  return useSyncExternalStore(watch, () => read(secondsUntil(until)))
}
