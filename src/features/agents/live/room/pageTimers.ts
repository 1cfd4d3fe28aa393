import type { Page } from '@/core/router'

export type LivingPage = Pick<Page, 'alive' | 'onClose'>

/** Timers by name: a new one takes the place of the last, and all end with the page. */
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
