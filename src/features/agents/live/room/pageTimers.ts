import type { Page } from '@/core/router'

export type LivingPage = Pick<Page, 'alive' | 'onClose'>

/**
 * Timers with names. A new one replaces the last one of the same name, and all of them stop when the page is closed.
 */
export function pageTimers(page: LivingPage) {
  const running = new Map<unknown, ReturnType<typeof setTimeout>>()
  page.onClose(() => {
    for (const timer of running.values()) clearTimeout(timer)
    running.clear()
  })
  const stop = (name: unknown) => {
    clearTimeout(running.get(name))
    running.delete(name)
  }
  return {
    stop,
    after(name: unknown, milliseconds: number, action: () => void) {
      stop(name)
      if (!page.alive) return
      const run = () => {
        running.delete(name)
        action()
      }
      running.set(name, setTimeout(run, milliseconds))
    },
  }
}
