import { afterEach } from 'vitest'

const open = new Set<{ close(): void }>()

/** A page for testing a state holder. It is on top until it is closed, at the latest at the end of the test. */
export function openTestPage() {
  const closers: (() => void)[] = []
  const page = {
    alive: true,
    isCurrent: () => page.alive,
    onClose(listener: () => void) {
      closers.push(listener)
      return () => {}
    },
    close() {
      page.alive = false
      for (const close of closers.splice(0)) close()
    },
  }
  open.add(page)
  return page
}

afterEach(() => {
  for (const page of open) page.close()
  open.clear()
})
