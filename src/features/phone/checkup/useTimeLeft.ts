import { useCallback, useSyncExternalStore } from 'react'

const secondsUntil = (time: number) => Math.max(0, Math.ceil((time - Date.now()) / 1000))

/**
 * What `read` makes of the seconds that are left, as long as there are any. It goes by the clock: the screen may be off
 * meanwhile.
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
