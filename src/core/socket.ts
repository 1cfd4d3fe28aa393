/** An open connection that carries texts and bytes. Push notices, live rooms and calls each use one. */
export interface Socket {
  /** Resolves when connected, rejects when the service refuses or can't be reached. */
  readonly ready: Promise<void>
  readonly isOpen: boolean
  /** Does nothing while the connection isn't open. */
  send(data: string | ArrayBuffer | ArrayBufferView<ArrayBuffer>): void
  close(reason?: string): void
}

export interface SocketListener {
  onText?(text: string): void
  onBytes?(bytes: ArrayBuffer): void
  /** Called once when the connection ends, also if it was never open. */
  onEnd?(): void
}

/**
 * Pass `headers` only for the app's own service. Other servers, such as those of calls, don't know how the headers are
 * sent and would close the connection.
 */
export type OpenSocket = (
  url: string | URL,
  headers: Record<string, string> | undefined,
  listener?: SocketListener,
) => Socket

/** The first subprotocol on offer. It tells the server that the others are headers. */
const HEADER_PROTOCOL = 'headers.v1'

const toBase64Url = (text: string) =>
  btoa(String.fromCharCode(...new TextEncoder().encode(text)))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '')

/**
 * Sockets in browsers can't send headers, only names of subprotocols. So the headers are sent as such names, and the
 * server that delivers the app turns them back into headers. In the address, the token would end up in logs.
 */
const encodeHeaders = (headers: Record<string, string>): string[] => [
  HEADER_PROTOCOL,
  ...Object.entries(headers).map(([name, value]) => `h.${name.toLowerCase()}.${toBase64Url(value)}`),
]

export function socketOpener(Connection: typeof WebSocket): OpenSocket {
  return (url, headers, listener = {}) => {
    const connection = headers ? new Connection(url, encodeHeaders(headers)) : new Connection(url)
    connection.binaryType = 'arraybuffer'
    let hasEnded = false
    const ready = new Promise<void>((open, fail) => {
      connection.addEventListener('open', () => open())
      connection.addEventListener('close', () => {
        fail(new Error(`no connection to ${new URL(url).pathname}`))
        if (!hasEnded) listener.onEnd?.()
        hasEnded = true
      })
    })
    // `onEnd` already reports it to callers that don't use `ready`
    ready.catch(() => {})
    connection.addEventListener('error', () => {})
    connection.addEventListener('message', ({ data }: MessageEvent<string | ArrayBuffer>) => {
      if (typeof data === 'string') listener.onText?.(data)
      else listener.onBytes?.(data)
    })
    return {
      ready,
      get isOpen() {
        return connection.readyState === connection.OPEN
      },
      send(data) {
        if (connection.readyState === connection.OPEN) connection.send(data)
      },
      // the only code that browsers allow for a normal end
      close: (reason) => connection.close(1000, reason),
    }
  }
}

export const openSocket: OpenSocket = (url, headers, listener) =>
  socketOpener(globalThis.WebSocket)(url, headers, listener)
