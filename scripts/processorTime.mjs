const TASKS = 'disabled-by-default-devtools.timeline'
const MARKS = 'blink.user_timing'

/**
 * Runs something in a page and tells for how long the processor worked at the page's own thread meanwhile, in
 * milliseconds: a busy machine holds up the clock, but hardly this. It counts from the mark "begin" to the mark "end"
 * (`performance.mark`), which stand around the whole run unless that sets them.
 */
export async function timeProcessor(browser, page, run, { setsMarks = false } = {}) {
  const mark = (name) => !setsMarks && page.evaluate((text) => performance.mark(text), name)
  await browser.startTracing(page, { categories: ['-*', TASKS, MARKS] })
  await mark('begin')
  const value = await run()
  await mark('end')
  const { traceEvents } = JSON.parse(await browser.stopTracing())

  const marks = traceEvents.filter(({ cat }) => cat === MARKS)
  const [begin, end] = ['begin', 'end'].map((text) => marks.find(({ name }) => name === text))
  const tasks = traceEvents
    .filter(({ name, pid, tid }) => name === 'RunTask' && pid === end.pid && tid === end.tid)
    .filter(({ ts, dur }) => ts + dur > begin.ts && ts < end.ts)
    .sort((a, b) => a.ts - b.ts)
  const drawings = marks.filter(({ name }) => name === 'frame').map(({ ts }) => ts)
  return { value, work: sumUp(tasks), frames: sumUpFrames(tasks, drawings) }
}

const sumUp = (tasks) => tasks.reduce((sum, { tdur = 0 }) => sum + tdur / 1000, 0)

const FRAME_MICROSECONDS = 1e6 / 60

/** The work of each frame that `watchFrames` has seen: the task that draws it, and what ran just before it. */
const sumUpFrames = (tasks, drawings) =>
  drawings.flatMap((drawn) => {
    const last = tasks.findLastIndex(({ ts }) => ts <= drawn)
    const start = tasks[last]?.ts - FRAME_MICROSECONDS
    const first = tasks.findIndex(({ ts, dur }) => ts + dur > start)
    return last < 0 ? [] : sumUp(tasks.slice(first, last + 1))
  })

/** Notes the time between frames, until the answer is called: that gives the time that 95 % of them keep. */
export async function watchFrames(page) {
  const frames = await page.evaluateHandle(() => {
    const times = []
    const watch = { times, isOn: true }
    let last = performance.now()
    const count = (now) => {
      times.push(now - last)
      performance.mark('frame')
      last = now
      if (watch.isOn) requestAnimationFrame(count)
    }
    requestAnimationFrame(count)
    return watch
  })
  return async () =>
    mostOf(
      await frames.evaluate((watch) => {
        watch.isOn = false
        return watch.times
      }),
    )
}

const valueAt = (part) => (values) => [...values].sort((a, b) => a - b)[Math.floor(values.length * part)]

export const middleOf = valueAt(0.5)
/** 95 % of the values are no larger. */
export const mostOf = valueAt(0.95)
