import { middleTimes, timeProcessor } from './processorTime.mjs'

/** From the start of the navigation to the first frame after a tap was handled; the middle of three starts. */
export async function measureTap({ browser, openPhone, slowdown }) {
  const starts = []
  // the first one only warms up
  for (let round = 0; round < 4; round++) {
    const { page, close } = await openPhone({ slowdown })
    await page.addInitScript(() => {
      if (window !== top) return
      performance.mark('begin')
      // taps from the first moment on: the one that a button takes counts
      const tapping = setInterval(() => {
        const button = document.querySelector('#root button:not(:disabled)')
        if (!button) return
        clearInterval(tapping)
        button.addEventListener('pointerdown', () =>
          requestAnimationFrame(() => {
            globalThis.answeredAt = performance.now()
            performance.mark('end')
          }),
        )
        const { x, y, width, height } = button.getBoundingClientRect()
        globalThis.tapAt = { x: x + width / 2, y: y + height / 2 }
      }, 5)
    })
    const waitFor = async (read) => (await page.waitForFunction(read, undefined, { polling: 5 })).jsonValue()
    const start = async () => {
      await page.goto('/loginPage', { waitUntil: 'commit' })
      const { x, y } = await waitFor(() => globalThis.tapAt)
      await page.touchscreen.tap(x, y)
      return waitFor(() => globalThis.answeredAt)
    }
    const { value, work } = await timeProcessor(browser, page, start, { setsMarks: true })
    if (round > 0) starts.push({ time: value, work })
    await close()
  }
  return middleTimes(starts)
}
