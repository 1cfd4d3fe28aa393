/*
 * Turns messages into plain text, either directly or in a worker that is started on demand, shared
 * between calls and ended when idle. Answers are matched to calls by id. If the worker fails, the
 * same conversion runs in the page.
 */
import { htmlToExportText } from './htmlToExportText'

/** Fewer texts are converted faster without the worker. */
const WORTH_SENDING = 8
const IDLE_MS = 10_000

let worker: Worker | undefined
let idle: ReturnType<typeof setTimeout> | undefined
let lastId = 0

/**
 * Cancels a planned shutdown before handing out the worker. Without worker support it returns
 * undefined, and the caller converts the texts itself.
 */
function borrowWorker(): Worker | undefined {
  clearTimeout(idle)
  if (typeof Worker === 'undefined') return undefined
  worker ??= new Worker(new URL('./plainTextWorker.ts', import.meta.url), { type: 'module' })
  return worker
}

function returnWorker() {
  clearTimeout(idle)
  idle = setTimeout(() => {
    worker?.terminate()
    worker = undefined
  }, IDLE_MS)
}

const convertAway = (texts: readonly string[], helper: Worker): Promise<string[]> =>
  new Promise((resolve, reject) => {
    const id = ++lastId
    const stop = new AbortController()
    const { signal } = stop
    // Aborting removes both listeners, which would otherwise pile up on the reused worker.
    const settle = (act: () => void) => {
      stop.abort()
      act()
    }
    helper.addEventListener(
      'message',
      ({ data }: MessageEvent<{ id: number; texts: string[] }>) => {
        // Overlapping calls hear each other's answers, so those with another id are ignored.
        if (data.id === id) settle(() => resolve(data.texts))
      },
      { signal },
    )
    helper.addEventListener('error', () => settle(() => reject(new Error('the worker did not load'))), { signal })
    helper.postMessage({ id, texts })
  })

/** Converts messages to plain text. Many of them are converted in a worker, so that the page doesn't freeze. */
export async function toPlainTexts(texts: readonly string[]): Promise<string[]> {
  const helper = texts.length < WORTH_SENDING ? undefined : borrowWorker()
  if (!helper) return texts.map(htmlToExportText)
  try {
    return await convertAway(texts, helper)
  } catch (error) {
    console.debug('后台转换失败，改在页面里转换：', error)
    return texts.map(htmlToExportText)
  } finally {
    returnWorker()
  }
}
