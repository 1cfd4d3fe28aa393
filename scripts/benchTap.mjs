import { medianTimes, timeProcessor } from './processorTime.mjs'

/** The time from opening a page to the first frame after a tap was handled: the median of three starts. */
export async function measureTap({ browser, openPhone, slowdown }) {
  const starts = []
  // the first round is a warm-up
  for (let round = 0; round < 4; round++) {
    const { page, run, tap, close } = await openPhone({ slowdown })
    await page.addInitScript(() => window === top && performance.mark('begin'))
    const start = async () => {
      await page.goto('/loginPage', { waitUntil: 'commit' })
      await tap(await run(findButton))
      return run(() => window.answered)
    }
    const { value, work } = await timeProcessor(browser, page, start, { setsMarks: true })
    if (round > 0) starts.push({ time: value, work })
    await close()
  }
  return medianTimes(starts)
}

/** Resolves to the position of the first button as soon as it can be tapped, and notes when it reacts. */
const findButton = () =>
  new Promise((found) => {
    const looking = setInterval(() => {
      const button = document.querySelector('#root button:not(:disabled)')
      if (!button) return
      clearInterval(looking)
      window.answered = new Promise((answer) => {
        const tellFrame = () =>
          requestAnimationFrame(() => {
            answer(performance.now())
            performance.mark('end')
          })
        button.addEventListener('pointerdown', tellFrame)
      })
      const { x, y, width, height } = button.getBoundingClientRect()
      found({ x: x + width / 2, y: y + height / 2 })
    }, 5)
  })
