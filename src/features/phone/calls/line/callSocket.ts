import { asJsonObject, type JsonObject, parseJson, textOf } from '@/core/json'
import { createReconnectingSocket } from '@/core/reconnectingSocket'
import { settings } from '@/core/settings'
import { type OpenSocket, openSocket } from '@/core/socket'

export type CallEvent = JsonObject & { readonly type: string }

export interface CallSocket {
  /** Resolves to false if the first attempt fails. Later it reconnects by itself. */
  connect(url: string): Promise<boolean>
  readonly isOpen: boolean
  /** Returns false if there is no connection. */
  send(message: { type: string; [field: string]: unknown }): boolean
  sendSound(frame: ArrayBuffer): void
  close(): void
}

/** Unencrypted connections are only allowed to the service's own host, for example during development. */
function isAllowed(url: string): boolean {
  if (!URL.canParse(url)) return false
  const { protocol, host } = new URL(url)
  return protocol === 'wss:' || (protocol === 'ws:' && host === new URL(settings.apiBaseUrl).host)
}

function readEvent(text: string): CallEvent | undefined {
  try {
    const event = asJsonObject(parseJson(text))
    return event && { ...event, type: textOf(event.type).trim() }
  } catch {
    return undefined
  }
}

/**
 * Passes on the service's events, and its own events about the connection, in order. The URL may contain a key, so it
 * must never be logged.
 */
export function createCallSocket(tell: (event: CallEvent) => void, open: OpenSocket = openSocket): CallSocket {
  let address = ''
  const socket = createReconnectingSocket({
    open: (listener) => open(address, undefined, listener),
    waits: [1000, 2000, 2000, 4000],
    keepsTrying: true,
    ping: { every: 20_000 },
    onText(text) {
      const event = readEvent(text)
      if (event) tell(event)
    },
  })
  socket.status.watch((status) => {
    if (status === 'connecting') tell({ type: 'socket_connecting' })
    if (status === 'connected') tell({ type: 'socket_connected' })
    if (status === 'reconnecting') tell({ type: 'socket_reconnecting' })
  })
  return {
    async connect(url) {
      if (!isAllowed(url)) return false
      address = url
      if (await socket.connect()) return true
      socket.close()
      return false
    },
    get isOpen() {
      return socket.status.get() === 'connected'
    },
    send: (message) => socket.send(JSON.stringify(message)),
    sendSound: (frame) => void socket.send(frame),
    close: socket.close,
  }
}
