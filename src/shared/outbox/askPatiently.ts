import { session } from '@/core/session'
import { isRefusal } from './refusals'

const PATIENCE_MS = 40_000

/**
 * How long whoever has sent it still waits for the answer. Then people may write on: what is late still comes, or is
 * given back. A clock that was set back meanwhile keeps nobody waiting.
 */
export function patienceAt(now: number, { at }: { readonly at: number }): number {
  const left = at + PATIENCE_MS - now
  return left > PATIENCE_MS ? 0 : Math.max(left, 0)
}

export const patienceLeft = (sent: { readonly at: number }): number => patienceAt(Date.now(), sent)

const MOST_REPEATS = 3

/** A browser opens six connections to one host at most, and those that hang must leave some for everything else. */
const MOST_LINES = 3
const lines = new Set<AbortController>()
const hangUp = (line: AbortController | undefined) => {
  line?.abort()
  if (line) lines.delete(line)
}

/** The newest run for each id: only that one asks again, and only its end tells how things stand. */
const running = new Map<string, AbortController>()

/** Until then only the request itself can tell how it ends. */
export const isRunning = ({ id }: { readonly id: string }): boolean => running.has(id)

/** Either outcome is one that the service has told. */
const readOutcome = <T>(asked: Promise<T>): Promise<() => T> =>
  asked.then(
    (answer) => () => answer,
    (error) => {
      if (!isRefusal(error)) throw error
      return () => {
        throw error
      }
    },
  )

/**
 * For a request whose answer may take minutes. A connection can hang for ever, though the service would answer at once:
 * after a long silence the same goes out once more, under the same id. The first line stays open beside it, if there is
 * room, as a slow answer still comes there. Whichever brings a clear outcome first counts, and ends the others.
 */
export async function askPatiently<T>(
  id: string,
  signal: AbortSignal,
  ask: (signal: AbortSignal) => Promise<T>,
  mayRepeat = () => true,
): Promise<T> {
  const user = session.generation()
  const end = new AbortController()
  const tries: Promise<() => T>[] = []
  let repeat: AbortController | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  running.set(id, end)
  const isWanted = () => user === session.generation() && running.get(id) === end && mayRepeat()
  const start = () => {
    const line = new AbortController()
    lines.add(line)
    const answer = ask(AbortSignal.any([signal, end.signal, line.signal])).finally(() => lines.delete(line))
    tries.push(readOutcome(answer))
    return line
  }
  try {
    const first = start()
    for (let repeats = 0; repeats < MOST_REPEATS; repeats++) {
      const silence = new Promise<undefined>((tell) => {
        timer = setTimeout(() => tell(undefined), PATIENCE_MS)
      })
      const tell = await Promise.race([Promise.any(tries), silence])
      if (tell) return tell()
      if (!isWanted()) break
      hangUp(repeat)
      if (lines.size >= MOST_LINES) hangUp(first)
      repeat = start()
    }
    return (await Promise.any(tries))()
  } catch (error) {
    throw error instanceof AggregateError ? error.errors.at(-1) : error
  } finally {
    clearTimeout(timer)
    if (running.get(id) === end) running.delete(id)
    end.abort()
  }
}
