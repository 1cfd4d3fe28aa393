import type { JsonObject } from '@/core/json'

interface RefusalOptions {
  /** HTTP status; most refusals of the service come with 200 and a code. */
  status?: number
  data?: unknown
  headers?: Record<string, string>
  /** What the app did wrong. Tests fail when there is such an entry, so leave it out for refusals that are normal. */
  wrong?: string
}

export class Refusal extends Error {
  constructor(
    readonly code: number,
    message: string,
    readonly options: RefusalOptions = {},
  ) {
    super(message)
  }
}

/** `throw refuse(40201, '能量不足')` in a handler answers with that code and message. */
export const refuse = (code: number, message: string, options?: RefusalOptions) => new Refusal(code, message, options)

export interface EnvelopeOptions {
  code?: number
  message?: string
  status?: number
  headers?: Record<string, string>
  /** Further top-level fields, beside "data". */
  extra?: JsonObject
}

export function envelope(data: unknown, options: EnvelopeOptions = {}): Response {
  const { code = 200, message = 'success', status = 200, headers, extra } = options
  return Response.json({ code, message, data: data ?? null, ...extra }, { status, headers })
}

export interface StreamEvent {
  event?: string
  /** Objects are written as JSON. */
  data: unknown
}

/** Answers with an event stream. The generator is ended when the client disconnects. */
export function eventStream(make: () => AsyncGenerator<StreamEvent, void>): Response {
  const events = make()
  const encoder = new TextEncoder()
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      const next = await events.next()
      if (next.done) return controller.close()
      const { event, data } = next.value
      const text = typeof data === 'string' ? data : JSON.stringify(data)
      const lines = text.split('\n').map((line) => `data: ${line}\n`)
      controller.enqueue(encoder.encode(`${event ? `event: ${event}\n` : ''}${lines.join('')}\n`))
    },
    cancel: async () => {
      await events.return()
    },
  })
  return new Response(body, {
    headers: { 'content-type': 'text/event-stream; charset=utf-8', 'cache-control': 'no-cache' },
  })
}

export const pause = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))
