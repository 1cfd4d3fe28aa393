import { pause, refuse } from './answers'

export interface Fault {
  /** The path that it applies to. With "*" at the end, all paths with this beginning. */
  path: string
  method?: string
  /** The number of requests that it applies to. Without it, all until the fault is removed. */
  times?: number
  /** Milliseconds before the service handles the request. `Infinity` never answers. */
  delay?: number
  /** For tests in the same process: the request waits for this promise. */
  until?: Promise<unknown>
  refuse?: { code: number; message?: string; status?: number; data?: unknown }
  /** The request is handled, but the connection breaks before the answer. */
  loseAnswer?: boolean
  /** The request is handled, but the client gets this HTTP status, as from a gateway that has timed out. */
  gatewayStatus?: number
  /** The client gets a 504 at once, and the service handles the request this many milliseconds later. */
  arrivesAfter?: number
  /** The connection breaks after this many parts of the answer (events of a stream). */
  cutAfter?: number
}

export function faultList() {
  const active = new Set<Fault>()
  const meets = (fault: Fault, method: string, path: string) =>
    (!fault.method || fault.method === method) &&
    (fault.path.endsWith('*') ? path.startsWith(fault.path.slice(0, -1)) : path === fault.path)
  return {
    /** Returns a function that removes it. */
    add(fault: Fault): () => void {
      const own = { ...fault }
      active.add(own)
      return () => void active.delete(own)
    },
    clear: () => active.clear(),
    list: () => [...active],
    /** Finds the first fault for this request, and counts it as used. */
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

/** Applies the part of a fault that comes before the request is handled. */
export async function applyFault({ delay, until, refuse: refusal }: Fault): Promise<void> {
  await until
  if (delay === Number.POSITIVE_INFINITY) await new Promise(() => {})
  if (delay) await pause(delay)
  if (refusal) throw refuse(refusal.code, refusal.message ?? '服务繁忙，请稍后再试', refusal)
}

/** Returns the same answer, but after `parts` pieces it calls `breakOff`, which must end the connection. */
export function cutAnswer(answer: Response, parts: number, breakOff: () => void): Response {
  const reader = answer.body?.getReader()
  let left = parts
  const body = new ReadableStream<Uint8Array>(
    {
      async pull(controller) {
        const part = await reader?.read()
        if (left-- <= 0) {
          await reader?.cancel()
          // the previous pieces must be sent first
          await pause(0)
          return breakOff()
        }
        if (!part || part.done) return controller.close()
        controller.enqueue(part.value)
      },
      cancel: (reason) => reader?.cancel(reason),
    },
    // reads a piece only when the previous one has been sent
    { highWaterMark: 0 },
  )
  const headers = new Headers(answer.headers)
  headers.delete('content-length')
  // otherwise the server would buffer the first pieces, and none would arrive
  headers.set('transfer-encoding', 'chunked')
  return new Response(body, { status: answer.status, headers })
}
