import { apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { silenceSounds } from '@/core/media/soundPlayer'
import type { Page } from '@/core/router'
import { resetAudioRoute, setSpeakerphone } from '@/platform/audioRoute'
import { showToast } from '@/ui/feedback'
import { type CallEnd, type CallScene, readRemainingSeconds } from './api'
import { createAmbience } from './audio/ambience'
import { createMicrophone } from './audio/microphone'
import { createReplySound } from './audio/replySound'
import { createSpeechWatch } from './audio/speechWatch'
import { type CallHandlers, createCallEvents } from './callEvents'
import { type CallLine, HELLO, openCallLine, START_RECOGNITION } from './line/callLine'
import type { CallPhase } from './phases'
import { createRecognition } from './recognition'
import { createReplies } from './replies'
import { createTranscript } from './transcript'
import { createVoiceClock } from './voiceClock'

export interface CallState {
  readonly phase: CallPhase
  readonly status: string
  /** What is being understood of the user. */
  readonly liveText: string
  readonly errorDetail: string
  readonly isVoiceUsedUp: boolean
  readonly isMuted: boolean
  readonly isSpeakerOn: boolean
  readonly canReplay: boolean
}

export interface CallInputs {
  readonly agentId: string
  readonly agentName: string
  readonly scene: CallScene
  /** Opened while it rang. */
  readonly line: CallLine | undefined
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

const LISTENING = '正在实时聆听…直接说话即可'
const VOICE_TIME_SHORT = 40202
/** The service works on what the user has said, or answers it; it doesn't listen meanwhile. */
const AGENTS_TURN: readonly CallPhase[] = ['recognizing', 'thinking', 'synthesizing', 'speaking']

/** Only one can have the microphone: a second call hangs up the first. */
let running: { hangUp(): void } | undefined

/** A call with an agent. It goes on while its page is covered, and ends with it. */
export function createCall(page: Pick<Page, 'alive' | 'onClose' | 'close'>, inputs: CallInputs, tools = TOOLS) {
  const { agentId, agentName, scene, showVoiceTimeDialog } = inputs
  const isPhone = scene === 'PHONE'
  const state = stateHolder<CallState>({
    phase: 'starting',
    status: '正在连接…',
    liveText: '',
    errorDetail: '',
    isVoiceUsedUp: false,
    isMuted: false,
    isSpeakerOn: !isPhone,
    canReplay: false,
  })
  const level = stateHolder(0)
  const transcript = createTranscript()
  const ambience = tools.createAmbience(page)
  let line: CallLine | undefined
  let isOver = false
  /** What the microphone hears goes to the service. */
  let isUsersTurn = true
  let isHearing = false
  let speech = createSpeechWatch()

  const phase = () => state.get().phase
  const send = (type: string, fields = {}) => line?.socket.send({ type, ...fields }) ?? false
  /** After its end nothing brings a call back. */
  function show(next: CallPhase, status: string, errorDetail = '') {
    if (phase() !== 'ended') state.patch({ phase: next, status, errorDetail })
  }
  const isWanted = () => !isOver && phase() !== 'ended' && !state.get().isMuted
  const fail = (status: string, errorDetail: string) => show('error', status, errorDetail)

  const recognition = createRecognition({
    ask: () => line?.socket.send(START_RECOGNITION) ?? false,
    isConnected: () => line?.socket.isOpen ?? false,
    isWanted,
    isAgentsTurn: () => ['speaking', 'thinking', 'synthesizing'].includes(phase()),
    // it gets ready while the agent still talks
    show: (next, status) => isUsersTurn && show(next, status),
    giveUp: (message) => fail('实时语音识别失败', message),
  })

  function letUserSpeak() {
    isUsersTurn = true
    ambience.setMuted(true)
    if (recognition.isReady && isHearing) show('listening', LISTENING)
  }

  const pause = () => show('paused', '麦克风已暂停')

  const replies = createReplies(tools.createReplySound, {
    onBegin(status) {
      isUsersTurn = false
      ambience.setMuted(false)
      show('speaking', status)
    },
    onEnd() {
      if (state.get().isMuted) return pause()
      if (!isWanted()) return
      letUserSpeak()
      void openMicrophone()
      recognition.start(true)
    },
    onProblem: () => showToast('音频播放失败'),
    onReplay: (canReplay) => state.patch({ canReplay }),
  })

  const microphone = tools.createMicrophone(page, {
    onFrame({ frame, level: loudness }) {
      if (isOver) return
      if (isUsersTurn) line?.socket.sendSound(frame)
      if (Math.abs(loudness - level.get()) > 0.02 || loudness === 0) level.set(loudness)
      if (!isHearing) {
        isHearing = true
        ambience.start()
        if (isUsersTurn) letUserSpeak()
      }
      if (speech.hear(loudness, isUsersTurn ? undefined : replies.speaksFor())) interrupt()
    },
    onLost() {
      closeMicrophone()
      fail('麦克风音频流异常', '麦克风音频流异常')
    },
  })

  function closeMicrophone() {
    microphone.stop()
    isHearing = false
    level.set(0)
  }
  async function openMicrophone() {
    if (!isWanted() || microphone.isOn || !line?.socket.isOpen) return
    speech = createSpeechWatch(speech.noise)
    try {
      await microphone.start()
    } catch (error) {
      console.debug(error)
      fail('麦克风启动失败', '请检查麦克风权限或录音设备')
    }
  }

  /** The user speaks over the agent. */
  function interrupt() {
    const roundId = replies.interrupt()
    send('interrupt', roundId ? { roundId } : {})
    letUserSpeak()
    recognition.start(true)
    show('listening', LISTENING)
  }

  /** The agent won't go on, and nobody listens any more unless that is asked for. */
  function takeTurnBack() {
    if (!AGENTS_TURN.includes(phase())) return
    replies.interrupt()
    if (state.get().isMuted) return pause()
    letUserSpeak()
    recognition.start(true)
  }

  const clock = createVoiceClock(() => {
    showToast('本次语音时长已用完')
    hangUp('VOICE_TIME_EXHAUSTED')
  })

  /** The service has ended it. The page stays until the user leaves. */
  function finish(status: string) {
    recognition.rest()
    clock.stop()
    closeMicrophone()
    replies.interrupt()
    ambience.stop()
    state.patch({ liveText: '' })
    show('ended', status)
    line?.drop()
  }

  const handlers: CallHandlers = {
    phase,
    show,
    showLiveText: (liveText) => state.patch({ liveText }),
    handleSpeech(next, status, liveText) {
      // a last word from before the microphone was muted
      if (next === 'hearingSpeech' && state.get().isMuted) return
      // a piece of the last reply that is still on its way must not cut the user short
      if (isUsersTurn && !AGENTS_TURN.includes(phase()) && phase() !== 'hearingSpeech') replies.interrupt()
      show(next, status)
      state.patch({ liveText })
    },
    handleConnected() {
      recognition.rest()
      recognition.start()
    },
    handleGreeted() {
      line?.socket.send(HELLO)
      recognition.startOnce()
    },
    handleLost() {
      recognition.rest()
      if (phase() !== 'ended') state.patch({ status: '通话通道断开，正在重连…' })
    },
    handleReady(event) {
      const mayGoOn = recognition.handleReady()
      state.patch({ liveText: '' })
      clock.start(readRemainingSeconds(event))
      // muted while it was starting
      if (!mayGoOn) send('asr_stop')
      else if (!microphone.isOn) void openMicrophone()
      else if (isUsersTurn) letUserSpeak()
    },
    handleCut(roundId) {
      // of a reply that is over already
      if (roundId && replies.roundId() && roundId !== replies.roundId()) return
      takeTurnBack()
    },
    handleProblem(message) {
      showToast(message)
      takeTurnBack()
    },
    handleEnd(event, isUsedUp) {
      clock.set(readRemainingSeconds(event))
      finish('通话已结束')
      if (!isUsedUp) return
      state.patch({ isVoiceUsedUp: true })
      showToast('本次语音时长已用完')
      void showVoiceTimeDialog()
    },
    handleUsedUp(message) {
      state.patch({ isVoiceUsedUp: true })
      clock.set(0)
      finish('语音时长已用完')
      void showVoiceTimeDialog(message)
    },
  }
  const handleEvent = createCallEvents({ agentName, handlers, recognition, replies, transcript })

  async function start(prepared?: CallLine) {
    state.patch({ liveText: '', isVoiceUsedUp: false })
    show('starting', '正在创建通话…')
    const mine = prepared ?? tools.openCallLine(agentId, scene)
    line = mine
    const hear = () => mine.listen((event) => phase() !== 'ended' && line === mine && handleEvent(event))
    try {
      if (!prepared) hear()
      await mine.ready
      if (isOver || line !== mine) return
      clock.set(mine.remainingSeconds)
      if (phase() === 'starting') show('connectingSocket', '正在连接通话通道…')
      if (mine.isListening) recognition.expect()
      // what came while it rang is heard now, in order
      if (prepared) hear()
      recognition.startOnce()
    } catch (error) {
      if (isOver || line !== mine) return
      line = undefined
      mine.end('CONNECTION_FAILED')
      const isVoiceUsedUp = hasCode(error, VOICE_TIME_SHORT)
      const detail = apiErrorTextOr(error, '网络连接失败')
      fail('连接失败', isFailureTold(error) ? '' : detail)
      state.patch({ isVoiceUsedUp })
      if (isVoiceUsedUp) void showVoiceTimeDialog(detail)
    }
  }

  function hangUp(reason: CallEnd = 'USER_HANGUP') {
    if (isOver) return
    isOver = true
    if (running === self) running = undefined
    send('asr_stop')
    recognition.rest()
    clock.stop()
    closeMicrophone()
    replies.close()
    ambience.stop()
    state.patch({ phase: 'ended', status: '通话已结束' })
    line?.end(reason)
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

    toggleMute() {
      if (isOver || phase() === 'ended') return
      const isMuted = !state.get().isMuted
      state.patch({ isMuted, liveText: '' })
      // the call never came about, and "paused" would hide that
      if (!line) return
      if (!isMuted) {
        isUsersTurn = !replies.roundId()
        return recognition.start()
      }
      recognition.rest()
      send('asr_stop')
      closeMicrophone()
      if (!replies.roundId()) pause()
    },

    /** After an error or a pause. */
    retry() {
      if (isOver || !['error', 'paused'].includes(phase())) return
      state.patch({ isMuted: false, errorDetail: '', liveText: '' })
      isUsersTurn = !replies.roundId()
      // without a call there is nothing that could listen
      if (!line) return void start()
      recognition.rest()
      send('asr_stop')
      closeMicrophone()
      setTimeout(() => recognition.start(), 120)
    },

    replay() {
      if (phase() === 'listening') replies.replay(`正在重播${agentName}的回复…`)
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

  running?.hangUp()
  running = self
  silenceSounds()
  page.onClose(() => hangUp())
  applySpeaker(!isPhone).catch(console.debug)
  void start(inputs.line)
  return self
}

export type Call = ReturnType<typeof createCall>
