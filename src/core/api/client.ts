import { settings } from '../settings'
import { type ApiEnvelope, parseApiEnvelope } from './envelope'
import { type ApiRequest, type Interceptor, type RequestFlags, throughInterceptors } from './exchange'
import { ApiException, mapRequestFailure, RequestFailure, raiseApiError } from './failures'

type QueryValue = string | number | boolean | null | undefined

export interface RequestOptions {
  readonly headers?: Readonly<Record<string, string>>
  /** Milliseconds, for this request only. */
  readonly sendTimeout?: number
  readonly receiveTimeout?: number
  /**
   * The answer must begin within this time, connecting included. Replaces `receiveTimeout`, to which the time for
   * connecting is added.
   */
  readonly answerWithin?: number
  /** The request is also sent if the page is being closed. */
  readonly outlivesPage?: boolean
  readonly extra?: RequestFlags
}

export interface GetInput {
  /** Missing values are left out. */
  readonly query?: Readonly<Record<string, QueryValue>>
  readonly options?: RequestOptions
  readonly signal?: AbortSignal
  /**
   * For very long lists: called first with the last records only, so that they can be shown before the rest is parsed.
   */
  readonly onListEnd?: (data: unknown) => void
}

export interface PostInput extends GetInput {
  /** Objects and lists go as JSON; a form, a file or a text as it is. */
  readonly body?: unknown
  /** Bytes sent so far, and in total. */
  readonly onSendProgress?: (sent: number, total: number) => void
}

/**
 * All requests to the service go through this client. Calls fail with a `RequestFailure`; `raisingCall` and similar
 * functions turn it into words for the user.
 */
export interface ApiClient {
  apiGet<T = unknown>(path: string, input?: GetInput): Promise<ApiEnvelope<T>>
  apiPost<T = unknown>(path: string, input?: PostInput): Promise<ApiEnvelope<T>>
  apiPut<T = unknown>(path: string, input?: PostInput): Promise<ApiEnvelope<T>>
  apiDelete<T = unknown>(path: string, input?: PostInput): Promise<ApiEnvelope<T>>
  /** A POST whose answer is read while it arrives. It and the stream fail with an `ApiException`. */
  apiStream(path: string, input?: Omit<PostInput, 'onSendProgress'>): Promise<ReadableStream<Uint8Array<ArrayBuffer>>>
  /** Loads a file that an `<img>` can't load by itself. It fails with an `ApiException`. */
  apiFile(path: string, input?: GetInput): Promise<Blob>
}

export interface ClientTraits {
  readonly interceptors: readonly Interceptor[]
  readonly headers?: Readonly<Record<string, string>>
  readonly receiveTimeout: number
}

const CONNECT_TIMEOUT_MS = 15_000

const ACCEPTED = { json: 'application/json', stream: 'text/event-stream', file: '*/*' }

export function buildClient({ interceptors, headers: ownHeaders, receiveTimeout }: ClientTraits): ApiClient {
  const send = throughInterceptors(interceptors)

  const makeRequest = (
    method: string,
    path: string,
    input: PostInput,
    answerAs: ApiRequest['answerAs'],
  ): ApiRequest => {
    const { options = {}, signal, onSendProgress, onListEnd } = input
    const headers = new Headers({ 'Content-Type': 'application/json', Accept: ACCEPTED[answerAs], ...ownHeaders })
    for (const [name, value] of Object.entries(options.headers ?? {})) headers.set(name, value)
    // For forms and files the browser sets the content type itself, with the boundary between the parts.
    if (isReadyMade(input.body)) headers.delete('content-type')
    return {
      method,
      url: resolveUrl(path, input.query),
      headers,
      body: encodeBody(input.body),
      answerAs,
      extra: options.extra ?? {},
      outlivesPage: options.outlivesPage,
      limits: {
        connect: options.answerWithin === undefined ? CONNECT_TIMEOUT_MS : 0,
        send: options.sendTimeout,
        receive: options.answerWithin ?? options.receiveTimeout ?? receiveTimeout,
      },
      signal,
      onSendProgress,
      onListEnd:
        onListEnd &&
        ((body) => {
          const { success, data } = parseApiEnvelope(200, new Headers(), body)
          if (success) onListEnd(data)
        }),
    }
  }
  const call =
    (method: string) =>
    async <T>(path: string, input: PostInput = {}): Promise<ApiEnvelope<T>> => {
      const { status, headers, body } = await send(makeRequest(method, path, input, 'json'))
      return parseApiEnvelope<T>(status, headers, body)
    }
  return {
    apiGet: call('GET'),
    apiPost: call('POST'),
    apiPut: call('PUT'),
    apiDelete: call('DELETE'),
    async apiStream(path, input = {}) {
      try {
        const { body } = await send(makeRequest('POST', path, input, 'stream'))
        if (body instanceof ReadableStream) return body
      } catch (error) {
        throw error instanceof RequestFailure ? mapRequestFailure(error) : error
      }
      throw new ApiException('服务器未返回聊天流')
    },
    async apiFile(path, input = {}) {
      try {
        const { status, headers, body } = await send(makeRequest('GET', path, input, 'file'))
        return body instanceof Blob ? body : raiseApiError(parseApiEnvelope(status, headers, body), '文件加载失败')
      } catch (error) {
        throw error instanceof RequestFailure ? mapRequestFailure(error) : error
      }
    },
  }
}

function resolveUrl(path: string, query: GetInput['query'] = {}): URL {
  const url = new URL(/^https?:/.test(path) ? path : settings.apiBaseUrl.replace(/\/$/, '') + path)
  for (const [name, value] of Object.entries(query))
    if (value !== undefined && value !== null) url.searchParams.append(name, String(value))
  return url
}

const isReadyMade = (body: unknown): body is FormData | Blob | URLSearchParams =>
  body instanceof FormData || body instanceof Blob || body instanceof URLSearchParams

function encodeBody(body: unknown): XMLHttpRequestBodyInit | undefined {
  if (body === undefined || body === null) return undefined
  return typeof body === 'string' || isReadyMade(body) ? body : JSON.stringify(body)
}

/** Identifies a purchase, a gift or a message, so that the service doesn't carry out a repeated request twice. */
export function newRequestId(): string {
  // crypto.randomUUID is missing on pages without TLS.
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x40
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}

/** For ids inside a path. */
export const encodePathSegment = (text: string): string => encodeURIComponent(text)
