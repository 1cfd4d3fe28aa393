import { createParser } from 'eventsource-parser'

export interface StreamItem {
  /** The event's name; empty when it has none. */
  readonly event: string
  readonly data: string
  /** The service answered with plain JSON in place of a stream, as it does for refusals. */
  readonly isPlain?: boolean
}

const PLAIN_ANSWER_LENGTH = 65_536

/** The events of a streamed answer, as they come. Leaving the loop early ends the request. */
export async function* readEventStream(
  stream: ReadableStream<Uint8Array<ArrayBuffer>>,
): AsyncGenerator<StreamItem, void> {
  const ready: StreamItem[] = []
  const parser = createParser({ onEvent: ({ event = '', data }) => ready.push({ event, data }) })
  const decoder = new TextDecoder('utf-8', { fatal: true })
  const reader = stream.getReader()
  let plain = ''
  let hasEvents = false
  try {
    for (;;) {
      const { value, done } = await reader.read()
      // The last event counts even when the empty line after it is missing.
      const text = done ? `${decoder.decode()}\n\n` : decoder.decode(value, { stream: true })
      if (!hasEvents && plain.length < PLAIN_ANSWER_LENGTH) plain += text
      parser.feed(text)
      hasEvents ||= ready.length > 0
      yield* ready.splice(0)
      if (done) break
    }
  } finally {
    await reader.cancel().catch(() => {})
  }
  if (!hasEvents && plain.trimStart().startsWith('{')) yield { event: '', data: plain.trim(), isPlain: true }
}
