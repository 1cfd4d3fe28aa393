import { onAppLifecycle } from './appLife'
import { stateHolder, type Watchable } from './holders'
import type { Socket, SocketListener } from './socket'

/** A network that comes back finds an old attempt between two long pauses; a new one gets through at once. */
const OPENS_WITHIN_MS = 15_000

/** 'error': every attempt was in vain, and it rests. 'expired': there is nobody to connect for. */
export type SocketStatus = 'disconnected' | 'connecting' | 'connected' | 'reconnecting' | 'error' | 'expired'

export interface ReconnectingSocket {
  readonly status: Watchable<SocketStatus>
  /**
   * Answers whether there is a connection now; does nothing while connected or connecting. After a first failure it
   * goes on trying like after any other: who doesn't want that closes it.
   */
  connect(): Promise<boolean>
  /** False when there is no connection: nothing waits for the next one. */
  send(data: Parameters<Socket['send']>[0]): boolean
  /** For good, unless somebody connects it again. */
  close(): void
}

interface ReconnectingSocketOptions extends Pick<SocketListener, 'onText' | 'onBytes'> {
  /** A new connection for each attempt; nothing when there is nobody to connect for, which ends the attempts. */
  open(listener: SocketListener): Socket | undefined | Promise<Socket | undefined>
  /** Milliseconds before each further attempt. After the last one it rests until the app or the network returns. */
  readonly waits: readonly number[]
  /** Never rests: the last wait counts for all that follow. */
  readonly keepsTrying?: boolean
  readonly ping?: {
    readonly every: number
    readonly text?: () => string
    /** For services that answer: a link on which nothing at all arrives for so long is dead, though it looks well. */
    readonly answerWithin?: number
  }
}

/** A socket that opens again by itself. The status tells what to say meanwhile, and when to say hello anew. */
export function createReconnectingSocket(options: ReconnectingSocketOptions): ReconnectingSocket {
  const { open, waits, keepsTrying = false, ping, onText, onBytes } = options
  const status = stateHolder<SocketStatus>('disconnected')
  let socket: Socket | undefined
  let failures = 0
  /** Rises whenever a connection is given up: what it still brings comes too late. */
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
      // not logged: the address of a call may hold a key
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
