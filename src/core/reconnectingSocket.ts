import { onAppLifecycle } from './appLife'
import { stateHolder, type Watchable } from './holders'
import type { Socket, SocketListener } from './socket'

/** An attempt that began without a network can hang even when the network is back. A new one then connects at once. */
const OPENS_WITHIN_MS = 15_000

/** 'error': all attempts failed, and it has stopped trying. 'expired': nobody is signed in. */
export type SocketStatus = 'disconnected' | 'connecting' | 'connected' | 'reconnecting' | 'error' | 'expired'

export interface ReconnectingSocket {
  readonly status: Watchable<SocketStatus>
  /**
   * Resolves to whether it is connected now. Does nothing while connected or connecting. After a failed first attempt
   * it keeps trying as usual: callers that don't want that must close it.
   */
  connect(): Promise<boolean>
  /** Returns false when there is no connection. The data is not sent later. */
  send(data: Parameters<Socket['send']>[0]): boolean
  /** Ends the connection and all attempts, until `connect` is called again. */
  close(): void
}

interface ReconnectingSocketOptions extends Pick<SocketListener, 'onText' | 'onBytes'> {
  /** Opens a new connection for each attempt. Undefined when nobody is signed in, which ends the attempts. */
  open(listener: SocketListener): Socket | undefined | Promise<Socket | undefined>
  /** Milliseconds before each further attempt. After the last one it pauses until the app or the network returns. */
  readonly waits: readonly number[]
  /** Never pauses: the last wait is repeated. */
  readonly keepsTrying?: boolean
  readonly ping?: {
    readonly every: number
    readonly text?: () => string
    /** For services that answer pings: if nothing arrives within this time, the connection is dead. */
    readonly answerWithin?: number
  }
}

/**
 * A socket that reconnects by itself. Its status tells the screen what to say meanwhile, and the caller when to
 * introduce itself again.
 */
export function createReconnectingSocket(options: ReconnectingSocketOptions): ReconnectingSocket {
  const { open, waits, keepsTrying = false, ping, onText, onBytes } = options
  const status = stateHolder<SocketStatus>('disconnected')
  let socket: Socket | undefined
  let failures = 0
  /** Rises with every connection that is given up, so that its late events are recognized. */
  let turn = 0
  let waitTimer: ReturnType<typeof setTimeout> | undefined
  let pingTimer: ReturnType<typeof setInterval> | undefined
  let answerTimer: ReturnType<typeof setTimeout> | undefined
  let unfollow: (() => void) | undefined

  function drop() {
    turn++
    clearTimeout(waitTimer)
    clearInterval(pingTimer)
    clearTimeout(answerTimer)
    const closing = socket
    socket = undefined
    closing?.close('Client disconnect')
  }

  function tryLater() {
    drop()
    const wait = waits[failures] ?? (keepsTrying ? waits.at(-1) : undefined)
    failures++
    if (wait !== undefined) waitTimer = setTimeout(connect, wait)
    status.set(wait === undefined ? 'error' : 'reconnecting')
  }

  function sendPing() {
    socket?.send(ping?.text?.() ?? '{"type":"ping"}')
    clearTimeout(answerTimer)
    if (ping?.answerWithin) answerTimer = setTimeout(tryLater, ping.answerWithin)
  }

  function follow() {
    const comeBack = () => {
      failures = 0
      const now = status.get()
      if (now === 'connected' && ping) sendPing()
      else if (now === 'reconnecting' || now === 'error') void connect()
    }
    const stop = onAppLifecycle((life) => life === 'resumed' && comeBack())
    globalThis.addEventListener?.('online', comeBack)
    return () => {
      stop()
      globalThis.removeEventListener?.('online', comeBack)
    }
  }

  async function connect(): Promise<boolean> {
    const before = status.get()
    if (before === 'connected' || before === 'connecting') return before === 'connected'
    unfollow ??= follow()
    drop()
    const mine = turn
    status.set('connecting')
    try {
      const opened = await open({
        onText(text) {
          if (mine !== turn) return
          clearTimeout(answerTimer)
          onText?.(text)
        },
        onBytes: (bytes) => mine === turn && onBytes?.(bytes),
        onEnd: () => mine === turn && status.get() === 'connected' && tryLater(),
      })
      if (mine !== turn) {
        opened?.close()
        return false
      }
      if (!opened) {
        status.set('expired')
        return false
      }
      socket = opened
      answerTimer = setTimeout(tryLater, OPENS_WITHIN_MS)
      await opened.ready
      if (mine !== turn) return false
      clearTimeout(answerTimer)
      failures = 0
      if (ping) pingTimer = setInterval(sendPing, ping.every)
      status.set('connected')
      return true
    } catch {
      // not logged, because the address of a call may contain a key
      if (mine === turn) tryLater()
      return false
    }
  }

  return {
    status,
    connect,
    send(data) {
      if (status.get() !== 'connected' || !socket?.isOpen) return false
      socket.send(data)
      return true
    },
    close() {
      unfollow?.()
      unfollow = undefined
      failures = 0
      drop()
      status.set('disconnected')
    },
  }
}
