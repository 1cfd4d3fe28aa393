import { stateHolder, type Watchable } from './holders'
import { serviceSocketHeaders, serviceSocketUrl } from './serviceSocket'
import { type Session, session } from './session'
import { type OpenSocket, openSocket, type Socket } from './socket'

export { openSocket }

export type PushSocketStatus = 'disconnected' | 'connecting' | 'connected' | 'reconnecting' | 'error' | 'expired'

const PING_EVERY_MS = 30_000
const PONG_WITHIN_MS = 10_000
const RECONNECT_STEP_MS = 2_000
const MAX_ATTEMPTS = 10

export interface PushSocket {
  readonly status: Watchable<PushSocketStatus>
  /** Does nothing while connected or connecting; the app calls it after a sign-in and on each return to it. */
  connect(url?: string): Promise<void>
  disconnect(): void
  /** Every text that is no keep-alive answer, in the order of arrival. Answers the way to stop. */
  onText(listener: (text: string) => void): () => void
}

/** The one connection over which the service sends notices to whoever is signed in. */
export function createPushSocket(user: Session = session, open: OpenSocket = openSocket): PushSocket {
  const status = stateHolder<PushSocketStatus>('disconnected')
  const listeners = new Set<(text: string) => void>()
  let socket: Socket | undefined
  let isConnecting = false
  let attempts = 0
  /** Rises at each disconnect: a connect that began before belongs to somebody who has left. */
  let turn = 0
  let pingTimer: ReturnType<typeof setInterval> | undefined
  let pongTimer: ReturnType<typeof setTimeout> | undefined
  let reconnectTimer: ReturnType<typeof setTimeout> | undefined

  const cancelTimers = () => {
    clearInterval(pingTimer)
    clearTimeout(pongTimer)
    clearTimeout(reconnectTimer)
  }
  const closeSocket = () => {
    cancelTimers()
    const closing = socket
    socket = undefined
    closing?.close('Client disconnect')
  }
  const scheduleReconnect = () => {
    clearTimeout(reconnectTimer)
    attempts++
    status.set(attempts < MAX_ATTEMPTS ? 'reconnecting' : 'error')
    if (attempts < MAX_ATTEMPTS) reconnectTimer = setTimeout(() => connect(), RECONNECT_STEP_MS * attempts)
  }
  const dropAndReconnect = () => {
    closeSocket()
    scheduleReconnect()
  }
  const sendPing = () => {
    socket?.send(JSON.stringify({ type: 'ping', ts: Date.now() }))
    clearTimeout(pongTimer)
    pongTimer = setTimeout(dropAndReconnect, PONG_WITHIN_MS)
  }
  const receive = (text: string) => {
    // any text proves that the link is alive
    clearTimeout(pongTimer)
    if (/"type":"(pong|PONG)"/.test(text)) return
    for (const listener of listeners) listener(text)
  }

  async function connect(override?: string): Promise<void> {
    if (isConnecting || status.get() === 'connected') return
    isConnecting = true
    const mine = turn
    try {
      const isUsable = await user.ensureSession()
      const [token, userId] = [await user.readAccessToken(), await user.readUserId()]
      if (mine !== turn) return
      if (!isUsable || !token || !userId) {
        cancelTimers()
        status.set('expired')
        return
      }
      const url = override?.trim() ? new URL(override.trim()) : serviceSocketUrl('/ws')
      status.set('connecting')
      cancelTimers()
      const opened = open(url, serviceSocketHeaders(url, token), {
        onText: (text) => socket === opened && receive(text),
        onEnd: () => socket === opened && status.get() === 'connected' && dropAndReconnect(),
      })
      socket = opened
      await opened.ready
      if (mine !== turn) return
      status.set('connected')
      attempts = 0
      pingTimer = setInterval(sendPing, PING_EVERY_MS)
    } catch (error) {
      if (mine !== turn) return
      console.warn('[push]', error)
      closeSocket()
      status.set('error')
      scheduleReconnect()
    } finally {
      if (mine === turn) isConnecting = false
    }
  }

  const disconnect = () => {
    turn++
    isConnecting = false
    attempts = 0
    closeSocket()
    status.set('disconnected')
  }
  // the next user must never get the last one's notices
  user.onUserChange(disconnect)

  // After so many vain attempts nobody tries any more, and a link that looks well may be dead.
  globalThis.addEventListener?.('online', () => {
    attempts = 0
    if (status.get() === 'connected') sendPing()
    else if (status.get() === 'reconnecting' || status.get() === 'error') void connect()
  })

  return {
    status,
    connect,
    disconnect,
    onText(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}

export const pushSocket: PushSocket = createPushSocket()
