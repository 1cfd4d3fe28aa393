import { ApiException } from '@/core/api'
import { onAppLifecycle } from '@/core/appLife'
import { session } from '@/core/session'
import { isRefusal } from '@/shared/outbox'
import { endedCalls } from '@/shared/phoneContacts'
import { type CallEnd, type CallScene, endVoiceCall, startVoiceCall } from '../api'
import { tryMicrophone } from '../audio/microphone'
import { type CallEvent, type CallSocket, createCallSocket } from './callSocket'

/** The connection of a call. In the simulated phone it is opened while the phone is still ringing. */
export interface CallLine {
  /** Resolves when the call is connected, and rejects if that fails. */
  readonly ready: Promise<void>
  readonly socket: CallSocket
  /** The voice time at the start of the call, in seconds. */
  readonly remainingSeconds: number
  /** Requests speech recognition. If there is no connection yet, the request is sent as soon as there is one. */
  startListening(): void
  /** Whether this request was sent. */
  readonly isListening: boolean
  /** Calls the listener with all events so far, then with every new one. */
  listen(listener: (event: CallEvent) => void): void
  /**
   * Ends the call. If the service is still creating it, it is ended right afterwards. Only the first call has an
   * effect.
   */
  end(reason: CallEnd): void
  /** Closes the connection after the service has ended the call. */
  drop(): void
}

export const HELLO = { type: 'client_hello', inlineAudio: true }
export const START_RECOGNITION = { type: 'asr_start', inlineAudio: true }

const END_AGAIN_AFTER = [1000, 4000, 15_000, 60_000]

const TOOLS = { tryMicrophone, startVoiceCall, endVoiceCall, createCallSocket }

export function openCallLine(agentId: string, scene: CallScene, tools = TOOLS): CallLine {
  let callId = ''
  let remainingSeconds = 0
  let end: CallEnd | undefined
  let wantsListening = false
  let hasAsked = false
  let accessToken: string | undefined
  let early: CallEvent[] | undefined = []
  let listener: (event: CallEvent) => void = (event) => early?.push(event)
  const socket = tools.createCallSocket((event) => {
    if (event.type === 'socket_connected') {
      // must be the first message, also after each reconnect
      socket.send(HELLO)
      if (early) {
        hasAsked = false
        // this event isn't kept for the later listener, which would request speech recognition a second time
        return ask()
      }
    }
    listener(event)
  })

  /** Repeats the request until the service has answered, because the call may use up voice time until then. */
  async function tellService(reason: CallEnd) {
    for (const wait of [...END_AGAIN_AFTER, undefined]) {
      try {
        await tools.endVoiceCall(callId, reason, accessToken)
        return endedCalls.set((calls) => calls + 1)
      } catch (error) {
        console.debug(error)
        if (isRefusal(error) || wait === undefined) return
        await new Promise((done) => setTimeout(done, wait))
      }
    }
  }

  // a closed page can't hang up, and the call would use up voice time until the service notices
  const stopWatching = onAppLifecycle((state) => {
    if (state === 'detached' && callId) void tellService('USER_HANGUP')
  })

  function ask() {
    if (wantsListening && !hasAsked && !end) hasAsked = socket.send(START_RECOGNITION)
  }

  async function open() {
    // check this first, because a call without a microphone would use up voice time, too
    await tools.tryMicrophone()
    if (end) return
    accessToken = await session.readAccessToken()
    const started = await tools.startVoiceCall(agentId, scene)
    callId = started.callId
    remainingSeconds = started.remainingSeconds
    if (!callId) throw new ApiException('创建通话失败：缺少 callId')
    // the user has hung up meanwhile: end the new call, or it would use up voice time
    if (end) return void tellService(end)
    if (!started.socketUrl) throw new ApiException('创建通话失败：缺少 socketUrl')
    if (!(await socket.connect(started.socketUrl)) && !end) throw new ApiException('通话通道连接失败')
  }
  const ready = open()
  // the error is handled where `ready` is awaited
  ready.catch(() => {})

  return {
    ready,
    socket,
    get remainingSeconds() {
      return remainingSeconds
    },
    startListening() {
      wantsListening = true
      ask()
    },
    get isListening() {
      return hasAsked
    },
    listen(next) {
      const missed = early ?? []
      early = undefined
      listener = next
      for (const event of missed) next(event)
    },
    end(reason) {
      if (end) return
      end = reason
      early = undefined
      listener = () => {}
      stopWatching()
      socket.close()
      if (callId) void tellService(reason)
    },
    drop() {
      stopWatching()
      socket.close()
    },
  }
}
