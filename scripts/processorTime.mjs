const TASKS = 'disabled-by-default-devtools.timeline'
const MARKS = 'blink.user_timing'

/**
 * Runs something and measures how long the processor worked in the page's main thread, in milliseconds. Unlike the
 * clock, this hardly depends on how busy the machine is. It counts from the mark "begin" to the mark "end"
 * (`performance.mark`), which are set around the run, unless `run` sets them itself (`setsMarks`).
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
  const drawings = marks.filter(({ name, ts }) => name === 'frame' && ts > tasks[0].ts).map(({ ts }) => ts)
  return { value, work: sumUp(tasks), frames: sumUpFrames(tasks, drawings) }
}

const sumUp = (tasks) => tasks.reduce((sum, { tdur = 0 }) => sum + tdur / 1000, 0)

const FRAME_MICROSECONDS = 1e6 / 60

/**
 * The work for each frame that `watchFrames` has recorded: the task that draws it, and all tasks since the previous
 * frame.
 */
function sumUpFrames(tasks, drawings) {
  const drawing = drawings.map((drawn) => tasks.findLastIndex(({ ts }) => ts <= drawn))
  return drawing.slice(1).map((last, index) => {
    // after a pause, earlier tasks have nothing to do with this frame
    const start = tasks[last].ts - FRAME_MICROSECONDS
    return sumUp(tasks.slice(drawing[index] + 1, last + 1).filter(({ ts, dur }) => ts + dur > start))
  })
}

/** Records the time between frames until the returned function is called. */
async function watchFrames(page) {
  const watch = await page.evaluateHandle(() => {
    const frames = { times: [], isOn: true }
    let last = performance.now()
    const count = (now) => {
      frames.times.push(now - last)
      performance.mark('frame')
      last = now
      if (frames.isOn) requestAnimationFrame(count)
    }
    requestAnimationFrame(count)
    return frames
  })
  return () =>
    watch.evaluate((frames) => {
      frames.isOn = false
      return frames.times
    })
}

/**
 * The time that 95 % of the frames stay below while something runs, and the longest frame, by the clock and by the
 * processor. The longest one matters, because users notice a single freeze, and the 95 % would hide it.
 */
export async function timeFrames(browser, page, run) {
  // only while recording, because starting and ending a recording stops the page for a moment
  const { value: times, frames } = await timeProcessor(browser, page, async () => {
    const stop = await watchFrames(page)
    await run()
    return stop()
  })
  return { time: mostOf(times), work: mostOf(frames), worst: { time: Math.max(...times), work: Math.max(...frames) } }
}

const valueAt = (part) => (values) => [...values].sort((a, b) => a - b)[Math.floor(values.length * part)]

export const median = valueAt(0.5)
/** The value that 95 % of the values don't exceed. */
const mostOf = valueAt(0.95)

const pickTimes = (all, pick) => ({ time: pick(all.map(({ time }) => time)), work: pick(all.map(({ work }) => work)) })

/** The median of several measurements, by the clock and by the processor, and the worst of their longest frames. */
export const medianTimes = (all) => ({
  ...pickTimes(all, median),
  ...(all[0].worst && {
    worst: pickTimes(
      all.map(({ worst }) => worst),
      (times) => Math.max(...times),
    ),
  }),
})
