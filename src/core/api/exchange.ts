import { RequestFailure } from './failures'
import { transmit } from './transmit'

/** Options for the interceptors. The last two are only set by them, for repeated requests. */
export interface RequestFlags {
  /** Goes without the access token, and a 401 doesn't renew the session. */
  readonly skipAuth?: boolean
  /** An answer that asks for a phone number opens no prompt. */
  readonly skipPhoneBindPrompt?: boolean
  readonly authRetried?: boolean
  readonly signRetried?: boolean
}

export interface ApiRequest {
  readonly method: string
  readonly url: URL
  readonly headers: Headers
  /** JSON is text already: what is signed is what is sent. */
  readonly body: XMLHttpRequestBodyInit | undefined
  readonly answerAs: 'json' | 'stream' | 'file'
  readonly extra: RequestFlags
  readonly outlivesPage?: boolean
  /** Milliseconds. Without `send` a request may take as long as its bytes need. */
  readonly limits: { readonly connect: number; readonly send?: number; readonly receive: number }
  readonly signal?: AbortSignal
  readonly onSendProgress?: (sent: number, total: number) => void
  /** Gets the body of a long answer with only the end of its list, before the rest is read. */
  readonly onListEnd?: (body: unknown) => void
}

export interface ApiAnswer {
  readonly status: number
  readonly headers: Headers
  readonly body: unknown
  readonly request: ApiRequest
}

export type Send = (request: ApiRequest) => Promise<ApiAnswer>

/** Each step hands on when it returns nothing. */
export interface Interceptor {
  onRequest?(request: ApiRequest): void | Promise<void>
  /** Refuses the answer by throwing a `RequestFailure`, which then goes through all `onError` steps. */
  onResponse?(answer: ApiAnswer): void
  /**
   * If this returns an answer, the request succeeds after all. An error that is thrown by a repeated request has
   * already been through all steps, and is final.
   */
  onError?(failure: RequestFailure, send: Send): Promise<ApiAnswer | undefined> | undefined
}

/** Requests, answers and failures all pass the interceptors in the order given. */
export function throughInterceptors(interceptors: readonly Interceptor[]): Send {
  const send: Send = async (request) => {
    try {
      for (const each of interceptors) await each.onRequest?.(request)
      const answer = await transmit(request)
      for (const each of interceptors) each.onResponse?.(answer)
      return answer
    } catch (error) {
      if (!(error instanceof RequestFailure)) throw error
      for (const each of interceptors) {
        const answer = await each.onError?.(error, send)
        if (answer) return answer
      }
      throw error
    }
  }
  return send
}
