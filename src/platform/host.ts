/**
 * The connection to the Android host. It puts a message port named `tidewellHost` into the page's main frame only, so
 * that an agent's own HTML can never use it. Browsers have no such port: there each channel uses its browser form
 * instead.
 */
interface HostPort {
  postMessage(text: string): void
  onmessage: ((event: { data: string }) => void) | null
}

declare global {
  interface Window {
    tidewellHost?: HostPort
  }
}

export class NativeFailure extends Error {
  override name = 'NativeFailure'
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message)
  }
}

interface HostAnswer {
  id?: number
  result?: unknown
  error?: { code?: string; message?: string }
  /** Set for a call from the host, for example when somebody shares a text to the app or unplugs the headphones. */
  channel?: string
  method?: string
  args?: unknown
}

type Handler = (method: string, args: unknown) => unknown
const waiting = new Map<number, { ok: (value: unknown) => void; fail: (error: Error) => void }>()
const listeners = new Map<string, Set<Handler>>()
let lastId = 0

function connectHost(): HostPort | undefined {
  const port = typeof window === 'undefined' ? undefined : window.tidewellHost
  if (port && !port.onmessage) port.onmessage = (event) => receive(JSON.parse(event.data) as HostAnswer)
  return port
}

function receive(answer: HostAnswer) {
  if (answer.channel) {
    for (const listener of listeners.get(answer.channel) ?? []) listener(answer.method ?? '', answer.args)
    return
  }
  const call = waiting.get(answer.id ?? -1)
  waiting.delete(answer.id ?? -1)
  if (answer.error) call?.fail(new NativeFailure(answer.error.code ?? 'error', answer.error.message ?? ''))
  else call?.ok(answer.result)
}

export const hasHost = (): boolean => connectHost() !== undefined

const browserForms = new Map<string, Handler>()

/** What a channel does where there is no host. */
export function setBrowserForm(channel: string, handler: Handler) {
  browserForms.set(channel, handler)
}

export interface NativeChannel {
  /** Fails with a `NativeFailure`. Its code is "missing" when neither the host nor the browser offers the method. */
  invoke<T = unknown>(method: string, args?: unknown): Promise<T>
  /** Listens to calls from the host. Returns a function that stops it. */
  listen(handler: Handler): () => void
}

export function nativeChannel(name: string): NativeChannel {
  return {
    async invoke<T>(method: string, args?: unknown) {
      const port = connectHost()
      if (port) {
        const id = ++lastId
        return new Promise<T>((ok, fail) => {
          waiting.set(id, { ok: ok as (value: unknown) => void, fail })
          port.postMessage(JSON.stringify({ id, channel: name, method, args }))
        })
      }
      const form = browserForms.get(name)
      if (!form) throw new NativeFailure('missing', `${name}: ${method}`)
      return (await form(method, args)) as T
    },
    listen(handler) {
      const set = listeners.get(name) ?? new Set()
      listeners.set(name, set.add(handler))
      connectHost()
      return () => set.delete(handler)
    },
  }
}
