import type { CallPhase } from './phases'

/*
 * The phases of a call:
 *
 *   starting → connectingSocket → preparingAsr → listening → hearingSpeech → recognizing → thinking → synthesizing
 *   → speaking → listening, and so on
 *   paused     the user has muted the microphone, and the agent isn't speaking
 *   error      the service can't hear the user. The app also ends the call there, as it would use up voice time.
 *              The user can start a new one
 *   ended      the call is over
 */

export interface CallCourse {
  readonly phase: CallPhase
  readonly status: string
  readonly errorDetail: string
  /** What the service has understood so far of what the user is saying. */
  readonly liveText: string
  readonly isMuted: boolean
  readonly isVoiceUsedUp: boolean
  /** The microphone's sound is only sent to the service during the user's turn. */
  readonly isUsersTurn: boolean
  readonly microphone: 'off' | 'opening' | 'on'
  /** Whether the service's speech recognition is off, requested or running. */
  readonly ear: 'closed' | 'asked' | 'open'
  /** How often speech recognition was requested since it last ran. */
  readonly timesAsked: number
  /** How often speech recognition has failed since it last ran. */
  readonly errors: number
  /** When speech recognition is requested again, unless it is running by then. */
  readonly dueAt: number
  /** Whether voice time is being used. It is held while there is no connection. */
  readonly clock: 'none' | 'runs' | 'held'
}

export type CallNews = Readonly<
  /**
   * A call is being created; its socket is connecting; the call exists. `hasAsked`: speech recognition was already
   * requested while the phone was ringing.
   */
  | { what: 'begun' | 'connecting' }
  | { what: 'created'; hasAsked: boolean }
  /**
   * The socket is connected (for the first time or again); the service has greeted; the socket is lost and reconnects.
   */
  | { what: 'connected' | 'greeted' | 'lost' }
  /** Speech recognition is starting, isn't possible yet, is running, or has failed. */
  | { what: 'readying'; status: string }
  | { what: 'busy' | 'ready' }
  | { what: 'deaf'; message: string }
  /** The user is speaking, or has finished. */
  | { what: 'speech'; phase: 'hearingSpeech' | 'recognizing'; status: string; text: string }
  /** The agent is preparing its reply, is speaking, has finished, or was cut off. */
  | { what: 'working'; phase: 'thinking' | 'synthesizing'; status: string }
  | { what: 'speaking'; status: string }
  | { what: 'spoken' | 'cut' }
  /** The microphone delivers its first sound; the user interrupts the agent, mutes the microphone, or unmutes it. */
  | { what: 'heard' | 'interrupted' | 'muted' | 'unmuted' }
  /** The time `dueAt` has come. */
  | { what: 'waited' }
  | { what: 'failed'; status: string; detail: string; isVoiceUsedUp?: boolean }
  | { what: 'ended'; status: string; isVoiceUsedUp?: boolean }
  /** The user has returned from the store, where they may have bought voice time. */
  | { what: 'shopped' }
>

/** Messages to the service, and `silence`, which stops the agent's reply on the device. */
export type CallOrder = 'listen' | 'stopListening' | 'interrupt' | 'silence'

export interface CallStep extends CallCourse {
  /** To be carried out once, in this order. */
  readonly orders: readonly CallOrder[]
}

interface Moment {
  readonly time: number
  readonly isConnected: boolean
}

const NEVER = Number.POSITIVE_INFINITY
/** After this many errors in a row, the next one ends the call. */
const MOST_ERRORS = 2
/** After this many requests without success the call ends, because it uses up voice time meanwhile. */
const MOST_ASKED = 8
const LISTENING = '正在实时聆听…直接说话即可'
/** The service is preparing or speaking its reply, and doesn't listen meanwhile. */
const AGENTS_TURN: readonly CallPhase[] = ['recognizing', 'thinking', 'synthesizing', 'speaking']

export const NEW_CALL: CallCourse = {
  phase: 'starting',
  status: '正在连接…',
  errorDetail: '',
  liveText: '',
  isMuted: false,
  isVoiceUsedUp: false,
  isUsersTurn: true,
  microphone: 'off',
  ear: 'closed',
  timesAsked: 0,
  errors: 0,
  dueAt: NEVER,
  clock: 'none',
}

/** Replaces the message that voice time is used up, as the user may have bought some. */
const AFTER_SHOPPING: Partial<Record<CallPhase, Partial<CallCourse>>> = {
  error: { status: '通话已断开', errorDetail: '重新连接后继续通话' },
  ended: { status: '通话已结束' },
}

/** Returns the next state of a call, and what has to be done. */
export function advance(before: CallCourse, news: CallNews, moment: Moment): CallStep {
  const call: CallStep = { ...before, orders: [] }
  if (news.what === 'shopped') return { ...call, ...AFTER_SHOPPING[call.phase], isVoiceUsedUp: false }
  if (call.phase === 'ended') return call
  if (news.what === 'begun') return { ...call, ...NEW_CALL, status: '正在创建通话…' }
  if (call.phase === 'error' && news.what !== 'ended') return call
  const { time } = moment
  switch (news.what) {
    case 'connecting':
      return showConnecting(call)
    case 'created':
      if (!news.hasAsked || call.ear !== 'closed') return showConnecting(call)
      return { ...showConnecting(call), ear: 'asked', timesAsked: 1, dueAt: time + 3000 }
    case 'connected':
      return ask({ ...call, ear: 'closed', clock: call.clock === 'held' ? 'runs' : call.clock }, moment)
    case 'greeted':
      return call.ear === 'closed' ? ask(call, moment) : call
    case 'lost': {
      const lost = { ...deafen(call), status: '通话通道断开，正在重连…', liveText: '' }
      // the page must not claim that the user can be heard
      const phase = call.isUsersTurn && !call.isMuted ? 'connectingSocket' : call.phase
      return { ...lost, phase, clock: call.clock === 'none' ? 'none' : 'held' }
    }
    case 'readying':
      return call.isMuted ? call : getReady({ ...call, ear: 'asked', dueAt: time + 5000 }, news.status)
    case 'busy': {
      // there is no hurry while the agent is preparing or speaking its reply
      const wait = AGENTS_TURN.includes(call.phase) ? 3000 : 350
      if (call.isMuted) return deafen(call)
      return getReady(
        { ...call, ear: 'closed', timesAsked: 1, dueAt: time + wait },
        '上一轮正在收尾，正在重试实时识别…',
      )
    }
    case 'ready':
      return beReady({ ...deafen(call), liveText: '', timesAsked: 0, errors: 0, clock: 'runs' })
    case 'deaf':
      if (call.isMuted) return deafen(call)
      if (call.errors >= MOST_ERRORS) return giveUp(call, news.message)
      return getReady(
        { ...call, ear: 'closed', errors: call.errors + 1, dueAt: time + 600 },
        '识别连接超时，正在自动重连…',
      )
    case 'speech': {
      // this was said before the microphone was muted
      if (news.phase === 'hearingSpeech' && call.isMuted) return call
      // a late piece of the last reply must not interrupt the user
      const isFirstWord = call.isUsersTurn && !AGENTS_TURN.includes(call.phase) && call.phase !== 'hearingSpeech'
      const heard = isFirstWord ? give(call, 'silence') : call
      return { ...heard, phase: news.phase, status: news.status, liveText: news.text }
    }
    case 'working': {
      // the user has interrupted this reply, or it is already playing
      const isLate = news.phase === 'synthesizing' && (call.phase === 'speaking' || call.phase === 'hearingSpeech')
      return isLate ? call : { ...call, phase: news.phase, status: news.status, liveText: '' }
    }
    case 'speaking':
      return { ...call, isUsersTurn: false, phase: 'speaking', status: news.status }
    case 'spoken':
      // the end of a reply may be reported when the user is already speaking again
      return call.isUsersTurn && !AGENTS_TURN.includes(call.phase) ? call : takeTurn(call, moment)
    case 'cut':
      return AGENTS_TURN.includes(call.phase) ? takeTurn(give(call, 'silence'), moment) : call
    case 'interrupted':
      return { ...takeTurn(give(call, 'interrupt'), moment), phase: 'listening', status: LISTENING }
    case 'heard':
      return listen({ ...call, microphone: 'on' })
    case 'muted': {
      const muted = give({ ...deafen(call), isMuted: true, liveText: '', microphone: 'off' }, 'stopListening')
      return call.isUsersTurn ? pause(muted) : muted
    }
    case 'unmuted':
      return ask({ ...call, isMuted: false }, moment)
    case 'waited':
      return ask({ ...call, dueAt: NEVER }, moment)
    case 'failed':
      return { ...end(call, 'error', news), errorDetail: news.detail }
    case 'ended':
      return end(call, 'ended', news)
  }
}

const give = (call: CallStep, order: CallOrder): CallStep => ({ ...call, orders: [...call.orders, order] })

const deafen = (call: CallStep): CallStep => ({ ...call, ear: 'closed', dueAt: NEVER })

const pause = (call: CallStep): CallStep => ({ ...call, phase: 'paused', status: '麦克风已暂停' })

const showConnecting = (call: CallStep): CallStep =>
  call.phase === 'starting' ? { ...call, phase: 'connectingSocket', status: '正在连接通话通道…' } : call

/** Shows nothing of this while the agent is still speaking. */
const getReady = (call: CallStep, status: string): CallStep =>
  call.isUsersTurn ? { ...call, phase: 'preparingAsr', status } : call

const listen = (call: CallStep): CallStep =>
  call.isUsersTurn && call.ear === 'open' && call.microphone === 'on'
    ? { ...call, phase: 'listening', status: LISTENING }
    : call

function beReady(call: CallStep): CallStep {
  // the user has muted the microphone while recognition was starting
  if (call.isMuted) return give(call, 'stopListening')
  return listen({ ...call, ear: 'open', microphone: call.microphone === 'off' ? 'opening' : call.microphone })
}

/** Requests speech recognition. The service needs this for every turn, even if recognition is still running. */
function ask(call: CallStep, { time, isConnected }: Moment): CallStep {
  if (call.isMuted) return call.isUsersTurn ? pause(call) : call
  // it is requested as soon as there is a connection
  if (!isConnected)
    return call.isUsersTurn ? { ...call, phase: 'connectingSocket', status: '通话通道未连接，正在等待重连…' } : call
  const asked = give(call, 'listen')
  if (call.ear === 'open') return asked
  if (call.timesAsked >= MOST_ASKED) return giveUp(call)
  return getReady(
    { ...asked, ear: 'asked', timesAsked: call.timesAsked + 1, dueAt: time + 3000 },
    call.timesAsked > 0 ? '正在重新启动实时语音识别…' : '正在启动实时语音识别…',
  )
}

/** The user's turn begins. The service only listens again after another request. */
const takeTurn = (call: CallStep, moment: Moment): CallStep => ask(listen({ ...call, isUsersTurn: true }), moment)

const end = (
  call: CallStep,
  phase: 'error' | 'ended',
  news: { status: string; isVoiceUsedUp?: boolean },
): CallStep => ({
  ...deafen(call),
  phase,
  status: news.status,
  liveText: '',
  isVoiceUsedUp: news.isVoiceUsedUp ?? false,
  isUsersTurn: true,
  microphone: 'off',
  clock: 'none',
})

const giveUp = (call: CallStep, message = ''): CallStep => ({
  ...end(call, 'error', { status: '实时语音识别失败' }),
  errorDetail: message || '多次尝试后仍无法启动识别，请点击重试',
})
