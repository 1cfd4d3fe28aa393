/** An open connection that carries texts and bytes. Push notices, live rooms and calls each use one. */
export interface Socket {
  /** Resolves when the service has taken the connection, fails when it refuses or can't be reached. */
  readonly ready: Promise<void>
  readonly isOpen: boolean
  /** Dropped silently while the connection isn't open. */
  send(data: string | ArrayBuffer | ArrayBufferView<ArrayBuffer>): void
  close(reason?: string): void
}

export interface SocketListener {
  onText?(text: string): void
  onBytes?(bytes: ArrayBuffer): void
  /** Once, however the connection ends, also when it never opened. */
  onEnd?(): void
}

/**
 * `headers` go to the app's own service. Others, such as the servers of calls, get none: a server that doesn't know how
 * they travel closes the connection.
 */
export type OpenSocket = (
  url: string | URL,
  headers: Record<string, string> | undefined,
  listener?: SocketListener,
) => Socket

/** The first offered subprotocol; it tells the server that the others are headers. */
const HEADER_PROTOCOL = 'headers.v1'

const toBase64Url = (text: string) =>
  btoa(String.fromCharCode(...new TextEncoder().encode(text)))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '')

/**
 * A browser's socket can send no headers, only names of subprotocols, so the headers travel as such and the server
 * that delivers the app turns them back. A token in the address would end up in logs.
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
    // callers that only listen needn't handle the failure twice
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
      // browsers let a page name no other code than this one for a normal end
      close: (reason) => connection.close(1000, reason),
    }
  }
}

export const openSocket: OpenSocket = (url, headers, listener) =>
  socketOpener(globalThis.WebSocket)(url, headers, listener)
