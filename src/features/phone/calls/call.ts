/*
 * Runs a voice call: connection events, microphone frames, taps and timers become news, `advance`
 * turns the news into a new state with orders, and this code carries them out. `tell` is the only
 * way into that loop, and `follow` compares the states before and after to drive timer,
 * microphone, ambience, clock and line. `line` is cleared by an error or a hang-up, so code that
 * has waited must check that its own line is still the current one. Creating a call hangs up the
 * previous one.
 */
import { apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { silenceSounds } from '@/core/media/soundPlayer'
import type { Page } from '@/core/router'
import { resetAudioRoute, setSpeakerphone } from '@/platform/audioRoute'
import { showToast } from '@/ui/feedback'
import { type CallEnd, type CallScene, readRemainingSeconds } from './api'
import { createAmbience } from './audio/ambience'
import { createMicrophone, MicrophoneMissing } from './audio/microphone'
import { createReplySound } from './audio/replySound'
import { createSpeechWatch } from './audio/speechWatch'
import { messageOf, readNews, roundOf } from './callEvents'
import { advance, type CallCourse, type CallNews, type CallOrder, NEW_CALL } from './course'
import { type CallLine, HELLO, openCallLine, START_RECOGNITION } from './line/callLine'
import type { CallEvent } from './line/callSocket'
import { isOver } from './phases'
import { createReplies } from './replies'
import { createTranscript } from './transcript'
import { createVoiceClock } from './voiceClock'

export interface CallState extends CallCourse {
  readonly isSpeakerOn: boolean
  readonly canReplay: boolean
}

export interface CallInputs {
  readonly agentId: string
  readonly agentName: string
  readonly scene: CallScene
  /** The connection, if it was opened while the phone was ringing. */
  readonly line: CallLine | undefined
  /**
   * A truthy result, which may be a promise, means that the user has been to the store, and clears
   * the message about missing voice time.
   */
  showVoiceTimeDialog(message?: string): unknown
}

const TOOLS = {
  openCallLine,
  createMicrophone,
  createReplySound,
  createAmbience,
  setSpeakerphone,
  resetAudioRoute,
}

const VOICE_TIME_SHORT = 40202
const TIME_IS_UP = '本次语音时长已用完'

/** The running call. A new one hangs it up, because only one can use the microphone. */
let running: { hangUp(): void } | undefined

/**
 * A call with an agent. It continues while its page is covered, and ends when the page is closed. `advance` decides
 * what happens in a call, and this function carries it out.
 */
export function createCall(
  page: Pick<Page, 'alive' | 'isCurrent' | 'onClose' | 'close'>,
  inputs: CallInputs,
  tools = TOOLS,
) {
  const { agentId, agentName, scene, showVoiceTimeDialog } = inputs
  const isPhone = scene === 'PHONE'
  const state = stateHolder<CallState>({ ...NEW_CALL, isSpeakerOn: !isPhone, canReplay: false })
  const level = stateHolder(0)
  const transcript = createTranscript()
  const ambience = tools.createAmbience(page)
  let line: CallLine | undefined
  let isHungUp = false
  let speech = createSpeechWatch()
  let timer: ReturnType<typeof setTimeout> | undefined

  // The state is patched before the orders are carried out, so whatever they trigger already reads
  // the new state. `follow` comes last and needs `before`, as the holder no longer has it.
  function tell(news: CallNews) {
    const before = state.get()
    const isConnected = line?.socket.isOpen ?? false
    const { orders, ...call } = advance(before, news, { time: performance.now(), isConnected })
    state.patch(call)
    for (const order of orders) carryOut[order]()
    follow(before, call)
  }

  const carryOut: Record<CallOrder, () => unknown> = {
    listen: () => line?.socket.send(START_RECOGNITION),
    stopListening: () => line?.socket.send({ type: 'asr_stop' }),
    silence: () => replies.interrupt(),
    interrupt() {
      const roundId = replies.interrupt()
      line?.socket.send({ type: 'interrupt', ...(roundId && { roundId }) })
    },
  }

  /** Adapts timer, microphone, sounds and connection to the new state. */
  function follow(before: CallCourse, call: CallCourse) {
    // An unchanged deadline keeps its timer, so news in between doesn't prolong a wait. An
    // infinite `dueAt` means that nothing is awaited. For example, `dueAt` 5000 at the time 3000
    // reports `waited` after 2000 ms.
    if (call.dueAt !== before.dueAt) {
      clearTimeout(timer)
      if (Number.isFinite(call.dueAt)) timer = setTimeout(tell, call.dueAt - performance.now(), { what: 'waited' })
    }
    if (call.microphone !== before.microphone) {
      if (call.microphone === 'opening') void openMicrophone()
      if (call.microphone === 'on') ambience.start()
      if (call.microphone === 'off') closeMicrophone()
    }
    if (call.isUsersTurn !== before.isUsersTurn) ambience.setMuted(call.isUsersTurn)
    if (call.clock !== before.clock) call.clock === 'runs' ? clock.run() : clock.rest()
    if (call.phase !== before.phase && isOver(call.phase)) {
      replies.interrupt()
      ambience.stop()
      if (call.phase === 'ended') return line?.drop()
      // Clearing `line` makes events and results of the failed connection count as foreign, and
      // lets `retry` open a new one.
      line?.end('CONNECTION_FAILED')
      line = undefined
    }
  }

  const clock = createVoiceClock(() => {
    // Must be read before `hangUp`, which closes the page.
    const isSeen = page.isCurrent()
    showToast(TIME_IS_UP)
    hangUp('VOICE_TIME_EXHAUSTED')
    // the same dialog as when the service ends the call. It waits until the dialling page has closed, which would close
    // the dialog, too
    if (isSeen) setTimeout(showVoiceTimeDialog)
  })

  const replies = createReplies(tools.createReplySound, {
    agentName,
    onBegin: (status) => tell({ what: 'speaking', status }),
    onEnd: () => tell({ what: 'spoken' }),
    onProblem: () => showToast('音频播放失败'),
    onReplay: (canReplay) => state.patch({ canReplay }),
  })

  const microphone = tools.createMicrophone(page, {
    // Turn and microphone are read once at the top, so a frame is judged by the state in which it
    // arrived, even if it changes that state itself.
    onFrame({ frame, level: loudness }) {
      const { isUsersTurn, microphone: known } = state.get()
      if (known === 'off') return
      if (isUsersTurn) line?.socket.sendSound(frame)
      // Leaves out tiny changes: after 0.30, a level of 0.31 is not published but 0.33 is. Zero
      // always is, so the display can't get stuck slightly above silence.
      if (Math.abs(loudness - level.get()) > 0.02 || loudness === 0) level.set(loudness)
      if (known === 'opening') tell({ what: 'heard' })
      if (speech.hear(loudness, isUsersTurn ? undefined : replies.speaksFor())) tell({ what: 'interrupted' })
    },
    onLost: () => tell({ what: 'failed', status: '麦克风音频流异常', detail: '请检查麦克风权限或录音设备' }),
  })
  async function openMicrophone() {
    // The new watch starts with the noise measured before, so it has a usable threshold even if
    // the agent speaks before the user's next turn.
    speech = createSpeechWatch(speech.noise)
    try {
      await microphone.start()
    } catch (error) {
      fail(error)
    }
  }
  function closeMicrophone() {
    microphone.stop()
    level.set(0)
  }

  function fail(error: unknown) {
    console.debug(error)
    if (error instanceof MicrophoneMissing)
      return tell({ what: 'failed', status: '麦克风启动失败', detail: error.message })
    const isVoiceUsedUp = hasCode(error, VOICE_TIME_SHORT)
    const detail = apiErrorTextOr(error, '网络连接失败')
    tell({ what: 'failed', status: '连接失败', detail: isFailureTold(error) ? '' : detail, isVoiceUsedUp })
    if (isVoiceUsedUp) void offerTime(detail)
  }
  async function offerTime(message?: string) {
    // the user may be typing on another page, where a dialog would interrupt them
    if (!page.isCurrent()) return showToast(TIME_IS_UP)
    if (await showVoiceTimeDialog(message)) returnFromShop()
  }
  const returnFromShop = () => tell({ what: 'shopped' })

  // Clock, transcript and replies receive the event before the state does. The check for a past
  // round needs `replies`, and keeps a late notice about an interrupted reply from cutting off the
  // next one.
  function hear(event: CallEvent) {
    const { type } = event
    if (type === 'call_socket_connected') line?.socket.send(HELLO)
    if (type === 'call_audio_chunk_error' || type === 'call_error') showToast(messageOf(event))
    clock.set(type === 'voice_time_exhausted' ? 0 : readRemainingSeconds(event))
    transcript.hear(event)
    replies.hear(event)
    if (type === 'call_round_interrupted' && replies.isPast(roundOf(event))) return
    const news = readNews(event, agentName)
    if (news) tell(news)
    if (news?.what !== 'ended' || !news.isVoiceUsedUp) return
    if (type === 'call_ended') showToast(TIME_IS_UP)
    void offerTime(messageOf(event) || undefined)
  }

  async function start(prepared?: CallLine) {
    tell({ what: 'begun' })
    const mine = prepared ?? tools.openCallLine(agentId, scene)
    line = mine
    // Drops events of a line that has been replaced, and those that arrive after the call is over.
    const listen = () => mine.listen((event) => line === mine && !isOver(state.get().phase) && hear(event))
    try {
      // A new line is heard from the start, so that its connection events show. A prepared one is
      // heard only after `created`, so its stored events meet a call that already knows whether
      // recognition was requested.
      if (!prepared) listen()
      await mine.ready
      // The user may have hung up while the line was getting ready.
      if (line !== mine) return
      clock.set(mine.remainingSeconds)
      tell({ what: 'created', hasAsked: mine.isListening })
      // this also handles the events that arrived while the phone was ringing
      if (prepared) listen()
      tell({ what: 'greeted' })
    } catch (error) {
      if (line === mine) fail(error)
    }
  }

  // Runs once per call. Closing the page at the end calls it again through `onClose`, and the flag
  // stops that second run. `asr_stop` has to be sent before `tell`, because `follow` drops the
  // line when the call ends.
  function hangUp(reason: CallEnd = 'USER_HANGUP') {
    if (isHungUp) return
    isHungUp = true
    if (running === self) running = undefined
    const mine = line
    if (!isOver(state.get().phase)) carryOut.stopListening()
    tell({ what: 'ended', status: '通话已结束' })
    line = undefined
    mine?.end(reason)
    replies.close()
    tools.resetAudioRoute().catch(console.debug)
    if (page.alive) page.close(true)
  }

  function applySpeaker(isOn: boolean) {
    ambience.setSpeaker(isOn)
    return tools.setSpeakerphone(isOn)
  }

  const self = {
    state: state as Watchable<CallState>,
    /** How loud the user is, 0 to 1. */
    level: level as Watchable<number>,
    transcript: transcript.lines,
    time: clock.state,
    hangUp,
    toggleMute: () => tell({ what: state.get().isMuted ? 'unmuted' : 'muted' }),

    returnFromShop,

    /** Starts a new call after an error. */
    retry() {
      if (state.get().phase === 'error') void start()
    },

    replay() {
      if (state.get().phase === 'listening') replies.replay()
    },

    async toggleSpeaker() {
      const isSpeakerOn = !state.get().isSpeakerOn
      try {
        await applySpeaker(isSpeakerOn)
        state.patch({ isSpeakerOn })
      } catch (error) {
        console.debug(error)
        if (!isFailureTold(error)) showToast('音频输出切换失败')
      }
    },
  }

  // The previous call goes first, so that its reset of the audio route is requested before this
  // call sets its own.
  running?.hangUp()
  running = self
  silenceSounds()
  page.onClose(() => hangUp())
  applySpeaker(!isPhone).catch(console.debug)
  void start(inputs.line)
  return self
}

export type Call = ReturnType<typeof createCall>
