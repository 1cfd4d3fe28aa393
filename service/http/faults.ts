import { pause, refuse } from './answers'

export interface Fault {
  /** The path it meets: whole, or all that begin so when it ends in "*". */
  path: string
  method?: string
  /** How many requests it meets; without a number, each one until it is removed. */
  times?: number
  /** Milliseconds until the service looks at the request; `Infinity` leaves it hanging. */
  delay?: number
  /** For tests in the same process: the service looks at the request when this has come to pass. */
  until?: Promise<unknown>
  refuse?: { code: number; message?: string; status?: number; data?: unknown }
  /** The service does its work, but the answer never arrives. */
  loseAnswer?: boolean
  /** The service does its work, but a gateway has lost patience and answers with this status in its place. */
  gatewayStatus?: number
  /** A gateway gives up at once, and only so many milliseconds later does the request reach the service. */
  arrivesAfter?: number
  /** The connection breaks after so many parts of the answer (events of a stream). */
  cutAfter?: number
}

export function faultList() {
  const active = new Set<Fault>()
  const meets = (fault: Fault, method: string, path: string) =>
    (!fault.method || fault.method === method) &&
    (fault.path.endsWith('*') ? path.startsWith(fault.path.slice(0, -1)) : path === fault.path)
  return {
    /** Answers the way to remove it. */
    add(fault: Fault): () => void {
      const own = { ...fault }
      active.add(own)
      return () => void active.delete(own)
    },
    clear: () => active.clear(),
    list: () => [...active],
    /** Uses up the first fault that meets the request. */
    take(method: string, path: string): Fault | undefined {
      for (const fault of active) {
        if (!meets(fault, method, path)) continue
        if (fault.times !== undefined && --fault.times <= 0) active.delete(fault)
        return fault
      }
      return undefined
    },
  }
}

export type Faults = ReturnType<typeof faultList>

/** The part of a fault that comes before the service does its work. */
export async function suffer({ delay, until, refuse: refusal }: Fault): Promise<void> {
  await until
  if (delay === Number.POSITIVE_INFINITY) await new Promise(() => {})
  if (delay) await pause(delay)
  if (refusal) throw refuse(refusal.code, refusal.message ?? '服务繁忙，请稍后再试', refusal)
}

/** The same answer, whose connection breaks after `parts` pieces; `breakOff` has to do that. */
export function cutAnswer(answer: Response, parts: number, breakOff: () => void): Response {
  const reader = answer.body?.getReader()
  let left = parts
  const body = new ReadableStream<Uint8Array>(
    {
      async pull(controller) {
        const part = await reader?.read()
        if (left-- <= 0) {
          await reader?.cancel()
          // what went out before is still on its way
          await pause(0)
          return breakOff()
        }
        if (!part || part.done) return controller.close()
        controller.enqueue(part.value)
      },
      cancel: (reason) => reader?.cancel(reason),
    },
    // asks for a piece only when the one before has been sent
    { highWaterMark: 0 },
  )
  const headers = new Headers(answer.headers)
  headers.delete('content-length')
  // else the server collects the first pieces, and none of them would arrive
  headers.set('transfer-encoding', 'chunked')
  return new Response(body, { status: answer.status, headers })
}
