import { parseJson } from '../json'
import type { ApiAnswer, ApiRequest } from './exchange'
import { type FailureKind, mapRequestFailure, RequestFailure } from './failures'
import { readListEnd } from './listEnd'

type Bytes = Uint8Array<ArrayBuffer>

/**
 * Sends one request and reads the answer. Only XMLHttpRequest reports the progress of an upload, and only fetch gives
 * access to the body while it arrives, so both are used.
 */
export async function transmit(request: ApiRequest): Promise<ApiAnswer> {
  if (request.signal?.aborted) throw new RequestFailure('cancelled')
  const isUpload = request.onSendProgress !== undefined || request.body instanceof FormData
  const canReport = typeof XMLHttpRequest !== 'undefined' && request.answerAs === 'json'
  const answer = await (isUpload && canReport ? sendByXhr(request) : sendByFetch(request))
  if (answer.status < 200 || answer.status > 299) throw new RequestFailure('badAnswer', answer)
  return answer
}

/** Aborts a request when the caller cancels it or when nothing arrives for too long. */
function guardExchange(request: ApiRequest) {
  const abort = new AbortController()
  const end = (kind: FailureKind) => abort.abort(new RequestFailure(kind))
  // a caller may also set a limit for the whole exchange, with `AbortSignal.timeout`
  const cancel = () => end(request.signal?.reason?.name === 'TimeoutError' ? 'timeout' : 'cancelled')
  request.signal?.addEventListener('abort', cancel, { once: true })
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    signal: abort.signal,
    expectWithin(ms: number) {
      clearTimeout(timer)
      timer = setTimeout(() => end('timeout'), ms)
    },
    rest: () => clearTimeout(timer),
    release() {
      clearTimeout(timer)
      request.signal?.removeEventListener('abort', cancel)
    },
    /** Our own reason for aborting, else a lost connection. */
    reason: (): RequestFailure => (abort.signal.aborted ? abort.signal.reason : new RequestFailure('connection')),
  }
}

async function sendByFetch(request: ApiRequest): Promise<ApiAnswer> {
  const { method, url, headers, body, limits, outlivesPage, onSendProgress, onListEnd, answerAs } = request
  const guard = guardExchange(request)
  // fetch doesn't tell connecting, sending and waiting apart, so they share one limit until the answer begins.
  guard.expectWithin(limits.connect + ((body && limits.send) || 0) + limits.receive)
  let raw: Response
  try {
    // An answer from the cache would have an old "date" header, which would set a wrong clock for signing. Files don't
    // set the clock, and they have low priority.
    const manner = answerAs === 'file' ? ({ priority: 'low' } as const) : ({ cache: 'no-store' } as const)
    raw = await fetch(url, { method, headers, body, signal: guard.signal, keepalive: outlivesPage, ...manner })
  } catch {
    guard.release()
    throw guard.reason()
  }
  guard.rest()
  onSendProgress?.(1, 1)
  const answer = { status: raw.status, headers: raw.headers, request }
  if (!raw.body) {
    guard.release()
    return { ...answer, body: undefined }
  }
  if (answerAs === 'file' && raw.ok && !isJson(raw))
    return { ...answer, body: await readFile(raw, guardStream(raw.body, limits.receive, guard)) }
  if (answerAs !== 'stream') {
    const stream = guardStream(raw.body, limits.receive, guard)
    const isList = onListEnd && raw.ok && isJson(raw)
    return { ...answer, body: decodeBody(raw, await (isList ? readEndFirst(stream, onListEnd) : readAll(stream))) }
  }
  // The caller reads the stream later, outside of any call that turns failures into words: so the stream does it
  // itself.
  if (raw.ok) return { ...answer, body: guardStream(raw.body, limits.receive, guard, mapRequestFailure) }
  return { ...answer, body: await readStreamedError(raw, guardStream(raw.body, ERROR_BODY_SILENCE_MS, guard)) }
}

function guardStream(
  raw: ReadableStream<Bytes>,
  silenceMs: number,
  guard: ReturnType<typeof guardExchange>,
  word: (failure: RequestFailure) => Error = (failure) => failure,
) {
  const reader = raw.getReader()
  return new ReadableStream<Bytes>(
    {
      async pull(out) {
        guard.expectWithin(silenceMs)
        try {
          const { value, done } = await reader.read()
          guard.rest()
          if (!done) return out.enqueue(value)
          guard.release()
          out.close()
        } catch {
          guard.release()
          out.error(word(guard.reason()))
        }
      },
      async cancel(reason) {
        guard.release()
        await reader.cancel(reason)
      },
    },
    { highWaterMark: 0 },
  )
}

/** Decoding a megabyte in one call takes eight times as long, because the browser keeps enlarging its buffer. */
const DECODED_AT_ONCE = 16 * 1024

function decodePart(decoder: TextDecoder, part: Bytes): string {
  let text = ''
  for (let start = 0; start < part.length; start += DECODED_AT_ONCE)
    text += decoder.decode(part.subarray(start, start + DECODED_AT_ONCE), { stream: true })
  return text
}

/**
 * Not `new Response(stream).text()`: in Chromium that hides the stream's own error. Not a `Blob` either: reading its
 * text goes through another process, which delayed every answer.
 */
async function readAll(stream: ReadableStream<Bytes>, maxBytes = Number.POSITIVE_INFINITY): Promise<string> {
  const decoder = new TextDecoder()
  let text = ''
  let size = 0
  const reader = stream.getReader()
  while (size <= maxBytes) {
    const { value, done } = await reader.read()
    if (done) return text + decoder.decode()
    text += decodePart(decoder, value)
    size += value.length
  }
  await reader.cancel()
  return text + decoder.decode()
}

async function collect(stream: ReadableStream<Bytes>): Promise<Bytes[]> {
  const parts: Bytes[] = []
  const reader = stream.getReader()
  for (;;) {
    const { value, done } = await reader.read()
    if (done) return parts
    parts.push(value)
  }
}

/**
 * How long a page takes to slide in. Parsing a very long list would make that stutter, and nobody has scrolled up that
 * far yet.
 */
const REST_AFTER_MS = 350

/** Hands over the end of the list first, and the whole answer a moment later. */
async function readEndFirst(stream: ReadableStream<Bytes>, onListEnd: (body: unknown) => void): Promise<string> {
  const parts = await collect(stream)
  const end = readListEnd(parts)
  if (end !== undefined) {
    onListEnd(end)
    await new Promise((done) => setTimeout(done, REST_AFTER_MS))
  }
  const decoder = new TextDecoder()
  return parts.map((part) => decodePart(decoder, part)).join('') + decoder.decode()
}

const readFile = async ({ headers }: Response, stream: ReadableStream<Bytes>): Promise<Blob> =>
  new Blob(await collect(stream), { type: headers.get('content-type') ?? '' })

const ERROR_BODY_BYTES = 256 * 1024
const ERROR_BODY_SILENCE_MS = 5000

/** Reads the body of a refused stream, which says why it was refused. */
async function readStreamedError(raw: Response, stream: ReadableStream<Bytes>): Promise<unknown> {
  try {
    return decodeBody(raw, await readAll(stream, ERROR_BODY_BYTES))
  } catch (error) {
    console.debug(`[合规拦截] 读取流式错误体失败: ${(error as Error).name}`)
    return undefined
  }
}

const isJson = ({ headers }: Pick<Response, 'headers'>) => headers.get('content-type')?.includes('json') === true

function decodeBody(answer: Pick<Response, 'status' | 'headers'>, text: string): unknown {
  const { status } = answer
  // a web page, such as the sign-in page of a wireless network, means that the request hasn't reached the service
  if (status < 300 && text.trimStart().startsWith('<')) throw new RequestFailure('connection')
  if (!isJson(answer)) return text
  if (text === '') return undefined
  try {
    return parseJson(text)
  } catch {
    if (status > 299) return text
    throw new RequestFailure('unknown')
  }
}

function sendByXhr(request: ApiRequest): Promise<ApiAnswer> {
  const { method, url, headers, body, limits, onSendProgress } = request
  const guard = guardExchange(request)
  const xhr = new XMLHttpRequest()
  return new Promise<ApiAnswer>((done, fail) => {
    const stop = () => fail(guard.reason())
    guard.signal.addEventListener('abort', () => xhr.abort())
    xhr.onabort = stop
    xhr.onerror = stop
    xhr.upload.onprogress = ({ loaded, total }) => {
      if (limits.send === undefined) guard.expectWithin(limits.connect + limits.receive)
      onSendProgress?.(loaded, total)
    }
    xhr.upload.onload = () => guard.expectWithin(limits.receive)
    xhr.onprogress = () => guard.expectWithin(limits.receive)
    xhr.onload = () => {
      const answer = { status: xhr.status, headers: readHeaders(xhr.getAllResponseHeaders()), request }
      try {
        done({ ...answer, body: decodeBody(answer, xhr.responseText) })
      } catch (error) {
        fail(error)
      }
    }
    xhr.open(method, url)
    headers.forEach((value, name) => {
      xhr.setRequestHeader(name, value)
    })
    guard.expectWithin(limits.connect + (limits.send ?? limits.receive))
    xhr.send(body ?? null)
  }).finally(guard.release)
}

const readHeaders = (text: string): Headers =>
  new Headers(
    text
      .split('\r\n')
      .filter(Boolean)
      .map((line) => line.split(/: ?(.*)/s).slice(0, 2) as [string, string]),
  )
