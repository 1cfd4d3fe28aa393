import type { Watchable } from './holders'
import { createReconnectingSocket, type SocketStatus } from './reconnectingSocket'
import { openServiceSocket } from './serviceSocket'
import { type Session, session } from './session'
import { type OpenSocket, openSocket } from './socket'

export interface PushSocket {
  readonly status: Watchable<SocketStatus>
  /**
   * Does nothing while connected or connecting. Called after signing in and whenever the app comes back to the front.
   */
  connect(): Promise<boolean>
  disconnect(): void
  /** Calls the listener with every text except answers to pings, in order. Returns a function that removes it. */
  onText(listener: (text: string) => void): () => void
}

/** The connection over which the service sends notices to the signed-in user. */
export function createPushSocket(user: Session = session, open: OpenSocket = openSocket): PushSocket {
  const listeners = new Set<(text: string) => void>()
  const { status, connect, close } = createReconnectingSocket({
    open: (listener) => openServiceSocket('/ws', listener, user, open),
    waits: [2000, 4000, 6000, 8000, 10_000, 12_000, 14_000, 16_000, 18_000],
    ping: { every: 30_000, text: () => JSON.stringify({ type: 'ping', ts: Date.now() }), answerWithin: 10_000 },
    onText(text) {
      if (/"type":"(pong|PONG)"/.test(text)) return
      for (const listener of listeners) listener(text)
    },
  })
  // the next user must never get this user's notices
  user.onUserChange(close)

  return {
    status,
    connect,
    disconnect: close,
    onText(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}

export const pushSocket: PushSocket = createPushSocket()
