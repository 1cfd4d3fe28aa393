import { ApiException } from '@/core/api'
import { session } from '@/core/session'
import { isRefusal } from '@/shared/outbox'
import { endedCalls } from '@/shared/phoneContacts'
import { type CallEnd, type CallScene, endVoiceCall, startVoiceCall } from '../api'
import { tryMicrophone } from '../audio/microphone'
import { type CallEvent, type CallSocket, createCallSocket } from './callSocket'

/** The connection of one call. On the phone it is opened while it still rings. */
export interface CallLine {
  /** Settles when the call stands; fails when it doesn't come about. */
  readonly ready: Promise<void>
  readonly socket: CallSocket
  /** Seconds of voice time, as the service said at the beginning. */
  readonly remainingSeconds: number
  /** Speech may be recognised from now on. Asked for early, it goes out as soon as the connection stands. */
  startListening(): void
  /** Whether that has gone out. */
  readonly isListening: boolean
  /** What has come so far, in order, and from then on everything else. */
  listen(listener: (event: CallEvent) => void): void
  /** Once. The service hears of it even when it only now begins the call. */
  end(reason: CallEnd): void
  /** The service has ended it: nothing connects again. */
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
      // before anything else, and again after each loss
      socket.send(HELLO)
      if (early) {
        hasAsked = false
        // whoever listens later must not ask a second time
        return ask()
      }
    }
    listener(event)
  })

  /** Until the service has heard of it the voice time may run on. */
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

  function ask() {
    if (wantsListening && !hasAsked && !end) hasAsked = socket.send(START_RECOGNITION)
  }

  async function open() {
    // a call in which nobody can be heard costs as much as any other
    await tools.tryMicrophone()
    if (end) return
    accessToken = await session.readAccessToken()
    const started = await tools.startVoiceCall(agentId, scene)
    callId = started.callId
    remainingSeconds = started.remainingSeconds
    if (!callId) throw new ApiException('创建通话失败：缺少 callId')
    // hung up meanwhile: nobody else would end it, and its time would run
    if (end) return void tellService(end)
    if (!started.socketUrl) throw new ApiException('创建通话失败：缺少 socketUrl')
    if (!(await socket.connect(started.socketUrl)) && !end) throw new ApiException('通话通道连接失败')
  }
  const ready = open()
  // whoever waits hears of it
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
      socket.close()
      if (callId) void tellService(reason)
    },
    drop: socket.close,
  }
}
