import { session } from '@/core/session'
import { isRefusal } from './refusals'

const PATIENCE_MS = 40_000

/**
 * How long the user still has to wait for the answer. After that they can continue writing: a late answer is still
 * shown, or the text is given back. If the clock was set back, the wait is over.
 */
export function patienceAt(now: number, { at }: { readonly at: number }): number {
  const left = at + PATIENCE_MS - now
  return left > PATIENCE_MS ? 0 : Math.max(left, 0)
}

export const patienceLeft = (sent: { readonly at: number }): number => patienceAt(Date.now(), sent)

const MOST_REPEATS = 3

/** A browser opens at most six connections to a host. If some hang, the others are needed for everything else. */
const MOST_LINES = 3
const lines = new Set<AbortController>()
const hangUp = (line: AbortController | undefined) => {
  line?.abort()
  if (line) lines.delete(line)
}

/** The newest call for each id. Only that one repeats the request. */
const running = new Map<string, AbortController>()

/** Whether the request is still running. */
export const isRunning = ({ id }: { readonly id: string }): boolean => running.has(id)

/** Treats a clear refusal as an outcome, too, and only other errors as failures. */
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
 * For a request whose answer may take minutes. A connection can hang for ever although the service would answer at
 * once, so after a long silence the request is sent again with the same id. If possible the first connection stays
 * open, because a slow answer arrives there. The first clear outcome counts and closes the other connections.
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
