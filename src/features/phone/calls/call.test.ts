/*
 * Tests calls from dialling to hanging up with fake timers, connections, microphones, sounds and
 * pages. `fakeLine` records what a call sends and feeds events to it, `openPage` runs its
 * listeners when it closes, and `openCall` combines both into a call that has been told
 * recognition is ready. The tests then play events and sound frames into the call, let a set time
 * pass, and compare its phase and messages. Calls may stay open after a test: the next
 * `createCall` hangs up the one still running.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiException } from '@/core/api'
import { endedCalls } from '@/shared/phoneContacts'
import { toastSlot } from '@/ui/feedback/slots'
import { readStartedCall } from './api'
import { type MicrophoneFrame, MicrophoneMissing } from './audio/microphone'
import { createCall } from './call'
import { createOutgoingCall } from './dialling/outgoingCall'
import { type CallLine, openCallLine } from './line/callLine'
import type { CallEvent } from './line/callSocket'

// `performance` is faked along with the timers, because the call computes its delays as `dueAt -
// performance.now()`. Microtasks stay real, so promises settle while `passTime` is awaited.
beforeEach(
  () =>
    void vi.useFakeTimers({
      now: 0,
      toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
    }),
)
afterEach(() => {
  vi.clearAllTimers()
  vi.useRealTimers()
  toastSlot.clear()
})
const passTime = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/**
 * `sent` holds only the types of the messages, in order. `tell` looks up `listener` at the time of
 * the call, so it reaches whoever called `listen` last, and does nothing before that.
 */
function fakeLine(ready: Promise<void> = Promise.resolve()) {
  const sent: string[] = []
  let listener: (event: CallEvent) => void = () => {}
  const line = {
    ready,
    remainingSeconds: 600,
    startListening: vi.fn(),
    isListening: false,
    end: vi.fn(),
    drop: vi.fn(),
    listen(next: typeof listener) {
      listener = next
    },
    socket: {
      isOpen: true,
      connect: async () => true,
      // `push` returns the new length, so this reports success each time.
      send: ({ type }: { type: string }) => sent.push(type) > 0,
      sendSound: () => void sent.push('sound'),
      close() {},
    },
  } satisfies CallLine
  return { line, sent, tell: (type: string, fields = {}) => listener({ type, ...fields }) }
}

const openPage = () => {
  const closers: (() => void)[] = []
  const page = {
    alive: true,
    isCurrent: () => true,
    onClose(listener: () => void) {
      closers.push(listener)
      return () => {}
    },
    close: vi.fn(() => {
      // Closing runs the listeners, and one of them is the call's `hangUp`, which may close the
      // page again. Clearing `alive` first ends that circle.
      if (!page.alive) return
      page.alive = false
      for (const listener of closers) listener()
    }),
  }
  return page
}

/** Opens a call in which each piece of a reply takes a second. */
async function openCall(far = fakeLine(), prepared?: CallLine) {
  // With `prepared`, the call uses that line instead of `far.line`, so the caller must pass a
  // `far` whose `sent` and `tell` belong to the prepared line.
  const page = openPage()
  const showVoiceTimeDialog = vi.fn()
  let hear: (frame: MicrophoneFrame) => void = () => {}
  let lose = () => {}
  const microphone = {
    isOn: false,
    async start() {
      microphone.isOn = true
      return true
    },
    stop() {
      microphone.isOn = false
    },
  }
  const call = createCall(
    page,
    { agentId: '1', agentName: '沈砚', scene: 'QQ', line: prepared, showVoiceTimeDialog },
    {
      openCallLine: () => far.line,
      createMicrophone: (_page, listener) => {
        hear = listener.onFrame
        lose = listener.onLost
        return microphone
      },
      createReplySound: () => ({
        load: async () => ({ seconds: 1, play: async () => {}, stop() {} }),
        // A piece "plays" for 1000 ms of fake time, which is the base for the times in the tests
        // below.
        play: () => new Promise((done) => setTimeout(done, 1000)),
        stop() {},
        close() {},
      }),
      createAmbience: () => ({ start() {}, setMuted() {}, setSpeaker() {}, stop() {} }),
      setSpeakerphone: async () => undefined,
      resetAudioRoute: async () => undefined,
    },
  )
  // Lets `start` get past `await mine.ready` before the first event arrives.
  await passTime(0)
  const speak = (level: number, frames = 1) => {
    for (let frame = 0; frame < frames; frame++) hear({ frame: new ArrayBuffer(3200), level })
  }
  // The seconds come as text here, and replace the 600 of the line. The clock therefore starts at
  // 90.
  far.tell('asr_ready', { remaining_voice_seconds: '90' })
  await passTime(0)
  // Ten frames complete the calibration of the speech watch. The noise becomes 0.1 and the
  // threshold 0.35, so 0.9 counts as loud and 0.1 doesn't.
  speak(0.1, 10)
  // Both ids are filled in, because `readPiece` drops a piece without a round or a turn.
  const say = (roundId: string, chunkIndex = 0) =>
    far.tell('call_audio_chunk_ready', { roundId, turnId: roundId, chunkIndex, audio_b64: 'AAAA' })
  const phase = () => call.state.get().phase
  return { ...far, call, page, speak, lose: () => lose(), say, microphone, phase, showVoiceTimeDialog }
}

test('three loud frames in a row interrupt the agent, and the rest of its reply is not played', async () => {
  const { phase, sent, speak, say, tell } = await openCall()
  expect(phase()).toBe('listening')
  say('a')
  await passTime(100)
  // The agent has spoken for 100 ms, which is less than the 150 ms during which the speech watch
  // is deaf. Even five loud frames don't count.
  speak(0.9, 5)
  expect(phase()).toBe('speaking')
  await passTime(200)
  speak(0.9, 2)
  // One quiet frame sets the count back to 0, so the two loud frames after it make 2 and not 4.
  speak(0.1)
  speak(0.9, 2)
  expect([phase(), sent.includes('interrupt')]).toEqual(['speaking', false])
  sent.length = 0
  // The third loud frame in a row. It isn't sent as sound itself, because `onFrame` reads whose
  // turn it is before it reports the interruption.
  speak(0.9)
  expect([phase(), sent]).toEqual(['listening', ['interrupt', 'asr_start']])
  // Round `a` is past by now. Neither its late piece nor the late notice of its interruption may
  // change the phase.
  say('a', 1)
  tell('call_round_interrupted', { roundId: 'a' })
  expect(phase()).toBe('listening')
  // the next reply is played immediately
  say('b')
  await passTime(10)
  expect(phase()).toBe('speaking')
})

test("the user's turn starts after a reply whose end is never announced, also when a piece was late", async () => {
  const { phase, say, sent, call } = await openCall()
  say('a')
  // The piece ends at 1000 ms. Without an announced end, the call waits about two seconds for
  // more, so it still speaks at 2900 ms and listens at 3100 ms.
  await passTime(2900)
  expect(phase()).toBe('speaking')
  await passTime(200)
  expect([phase(), sent.at(-1), call.state.get().canReplay]).toEqual(['listening', 'asr_start', true])
  // The user hasn't said anything yet, so a late piece of the same reply is still played, and the
  // wait begins anew after it.
  say('a', 1)
  await passTime(500)
  expect(phase()).toBe('speaking')
  await passTime(2600)
  expect(phase()).toBe('listening')
})

test('muting turns the microphone off but lets the agent finish, and unmuting requests recognition again', async () => {
  const { phase, say, tell, call, microphone, sent, speak } = await openCall()
  say('a')
  await passTime(10)
  call.toggleMute()
  expect([phase(), microphone.isOn]).toEqual(['speaking', false])
  // With the end announced and its only piece played, the reply is over after about 1000 ms,
  // without the wait of two seconds.
  tell('call_audio_stream_end', { roundId: 'a', totalChunks: 1 })
  await passTime(1100)
  expect([phase(), call.state.get().status]).toEqual(['paused', '麦克风已暂停'])
  sent.length = 0
  // sound that was recorded before
  speak(0.1)
  expect(sent).toEqual([])
  call.toggleMute()
  // The microphone opens asynchronously, so `passTime(0)` is needed before `isOn` can be compared.
  tell('asr_ready')
  await passTime(0)
  expect([sent, microphone.isOn]).toEqual([['asr_start'], true])
})

test('the user is heard again after a lost connection, an error and a reply that was cut off', async () => {
  const lost = await openCall()
  lost.say('a')
  lost.tell('socket_reconnecting')
  await passTime(3100)
  lost.tell('socket_connected')
  lost.tell('asr_ready')
  expect(lost.phase()).toBe('listening')

  const failed = await openCall()
  failed.tell('asr_result', { text: '在吗', turnId: 't' })
  failed.sent.length = 0
  // An error in the middle of a turn must request recognition again, or the call would go on
  // without hearing the user.
  failed.tell('call_error', { message: '没有听清' })
  expect([failed.phase(), failed.sent]).toEqual(['listening', ['asr_start']])

  const muted = await openCall()
  muted.say('a')
  muted.call.toggleMute()
  // This notice names no round, so it can't be recognised as a late one and cuts off the current
  // reply. As the user is muted, the call pauses instead of listening.
  muted.tell('call_round_interrupted')
  expect(muted.phase()).toBe('paused')
  muted.call.toggleMute()
  muted.tell('asr_ready')
  await passTime(0)
  muted.sent.length = 0
  // A frame is only sent during the user's turn and with the microphone on, so `sound` proves
  // both.
  muted.speak(0.1)
  expect([muted.phase(), muted.sent]).toEqual(['listening', ['sound']])
})

// Ids that were remembered as past must be forgotten with the connection. Otherwise the second and
// third `round-1` would be dropped as late pieces, and the phase would never become `speaking`.
test('replies are played when the service uses the same ids again after a lost connection or in a new call', async () => {
  const { phase, say, tell, lose, speak, call } = await openCall()
  const hearReply = async () => {
    speak(0.1)
    tell('asr_result', { text: '在吗', turnId: 'turn-1' })
    tell('ai_reply_completed', { text: '在。', turnId: 'turn-1' })
    say('round-1')
    expect(phase()).toBe('speaking')
    tell('call_audio_stream_end', { roundId: 'round-1', totalChunks: 1 })
    await passTime(1100)
    tell('asr_ready')
    expect(phase()).toBe('listening')
  }
  await hearReply()
  tell('socket_reconnecting')
  tell('socket_connected')
  tell('asr_ready')
  await hearReply()
  lose()
  call.retry()
  await passTime(0)
  tell('socket_connected')
  tell('asr_ready')
  await hearReply()
  // Three turns with a line of the user and a line of the agent each. The transcript also outlives
  // `retry`, which starts a new connection within the same call.
  expect(call.transcript.get()).toHaveLength(6)
})

test("the user's turn starts after a reply without sound, whether its end is announced or not", async () => {
  const { phase, sent, tell } = await openCall()
  for (const isAnnounced of [true, false]) {
    tell('tts_chunk_processing')
    tell('call_audio_chunk_error', { roundId: `silent ${isAnnounced}`, message: '语音生成失败' })
    // A failed piece doesn't end the reply, since others may follow. Only the announced end, or
    // about two seconds without a piece, does.
    expect(phase()).toBe('synthesizing')
    sent.length = 0
    if (isAnnounced) tell('call_audio_stream_end', { roundId: `silent ${isAnnounced}`, totalChunks: 1 })
    else await passTime(2100)
    expect([phase(), sent]).toEqual(['listening', ['asr_start']])
  }
})

test("two replies in a row are played before the user's turn, and a late piece doesn't interrupt the user", async () => {
  const { phase, say, tell } = await openCall()
  say('a')
  say('b')
  // Round `b` is already waiting, so the end of `a` at 1000 ms leads to `b` and not to the user's
  // turn. `b` plays until 2000 ms, and the wait for more of it ends at about 4000 ms.
  tell('call_audio_stream_end', { roundId: 'a' })
  await passTime(1100)
  expect(phase()).toBe('speaking')
  await passTime(3000)
  expect(phase()).toBe('listening')
  // From here on the user is speaking. The same kind of late piece that was played in the test
  // above must now be ignored.
  tell('asr_interim', { text: '等' })
  say('b', 1)
  expect(phase()).toBe('hearingSpeech')
})

test('a call that failed to start can be tried again, even after a tap on mute', async () => {
  const far = fakeLine(Promise.reject(new ApiException('线路忙', 500)))
  const { call, phase } = await openCall(far)
  // Muting must leave the phase at `error`, because `retry` does nothing in any other phase.
  call.toggleMute()
  expect([phase(), call.state.get().errorDetail]).toEqual(['error', '线路忙'])
  // `openCallLine` returns the same object again, so replacing `ready` is enough to make the
  // second attempt succeed.
  far.line.ready = Promise.resolve()
  call.retry()
  await passTime(0)
  expect(far.sent).toContain('asr_start')
})

test('a call requests recognition once while it rings, and is ended if the user hangs up before it starts', async () => {
  const start = async () => ({ callId: 'c', socketUrl: 'wss://a', remainingSeconds: 9 })
  // Uses the real `openCallLine` with a fake service and socket, so that the handover from ringing
  // to the call is tested as well.
  const open = (startVoiceCall = vi.fn(start), tryMicrophone = async () => {}) => {
    const { line, sent } = fakeLine()
    const endVoiceCall = vi.fn(async () => undefined)
    let tell: (event: CallEvent) => void = () => {}
    const opened = openCallLine('1', 'PHONE', {
      tryMicrophone,
      startVoiceCall,
      endVoiceCall,
      createCallSocket(listener) {
        tell = listener
        const connect = async () => {
          tell({ type: 'socket_connected' })
          return true
        }
        return { ...line.socket, connect }
      },
    })
    return { opened, sent, startVoiceCall, endVoiceCall, tell: (type: string) => tell({ type }) }
  }
  const ringing = open()
  await ringing.opened.ready
  ringing.opened.startListening()
  ringing.tell('call_socket_connected')
  ringing.tell('asr_ready')
  // The line has already asked for recognition while ringing. The call learns this from
  // `isListening` and must not send a second `asr_start`.
  const { phase } = await openCall({ ...fakeLine(), sent: ringing.sent, tell: ringing.tell }, ringing.opened)
  expect([phase(), ringing.sent.filter((type) => type === 'asr_start')]).toEqual(['listening', ['asr_start']])

  let answer = (_: { callId: string; socketUrl: string; remainingSeconds: number }) => {}
  const early = open(vi.fn(() => new Promise((done) => (answer = done))))
  await passTime(0)
  early.opened.end('USER_HANGUP')
  // There is no call id to report yet. The line has to remember the hang-up and end the call as
  // soon as the answer with the id `late` arrives.
  expect(early.endVoiceCall).not.toHaveBeenCalled()
  answer({ callId: 'late', socketUrl: 'wss://a', remainingSeconds: 9 })
  await passTime(0)
  expect(early.endVoiceCall.mock.calls).toEqual([['late', 'USER_HANGUP', undefined]])

  // without a microphone no call is started, as it would use up voice time
  const deaf = open(undefined, () => Promise.reject(new MicrophoneMissing('refused')))
  await expect(deaf.opened.ready).rejects.toThrow('请检查麦克风权限或录音设备')
  expect(deaf.startVoiceCall).not.toHaveBeenCalled()
})

test('losing the microphone ends the call at the service, and the clock stops while the user is not heard', async () => {
  const { call, phase, line, lose, microphone, tell } = await openCall()
  await passTime(5000)
  tell('socket_reconnecting')
  await passTime(5000)
  // 90 seconds less the 5 before the connection was lost. The 5 seconds without a connection count
  // neither as elapsed nor as used.
  expect(call.time.get()).toMatchObject({ elapsed: 5, remaining: 85 })
  tell('socket_connected')
  tell('asr_ready', { remainingVoiceSeconds: 84 })
  lose()
  expect([phase(), line.end.mock.calls]).toEqual(['error', [['CONNECTION_FAILED']]])
  await passTime(9000)
  // The 84 is the value that the service reported last, and the 9 seconds after the error leave it
  // unchanged.
  expect([call.time.get(), microphone.isOn]).toEqual([{ elapsed: 5, remaining: 84 }, false])
  // trying again starts a new call
  call.retry()
  await passTime(0)
  tell('asr_ready', { remainingVoiceSeconds: 84 })
  await passTime(1000)
  expect([call.time.get().remaining, microphone.isOn]).toEqual([83, true])
})

test('a call ends when the user hangs up, when another call opens, and when the voice time is used up', async () => {
  const first = await openCall()
  first.call.hangUp()
  // The second tap must neither end the call at the service nor close the page once more.
  first.call.hangUp()
  first.tell('asr_ready')
  expect([first.line.end.mock.calls, first.page.close.mock.calls.length, first.phase()]).toEqual([
    [['USER_HANGUP']],
    1,
    'ended',
  ])
  const second = await openCall()
  // another call, opened from a notice, ends this one
  const third = await openCall()
  expect([second.phase(), third.phase()]).toEqual(['ended', 'listening'])
  // One second more than the 90 that the call has left. It also lets the dialog open, which waits
  // for a timer of its own.
  await passTime(91_000)
  expect([third.line.end.mock.calls, toastSlot.get()?.text]).toEqual([[['VOICE_TIME_EXHAUSTED']], '本次语音时长已用完'])
  expect(third.showVoiceTimeDialog).toHaveBeenCalledOnce()
})

test.each(['the clock', 'the service'])(
  'when %s ends a call in the background, a toast says so instead of a dialog',
  async (who) => {
    const { page, tell, showVoiceTimeDialog } = await openCall()
    // The page is covered but still alive, so the call goes on without a place to show a dialog.
    page.isCurrent = () => false
    if (who === 'the service') tell('voice_time_exhausted')
    else await passTime(91_000)
    expect([toastSlot.get()?.text, showVoiceTimeDialog.mock.calls]).toEqual(['本次语音时长已用完', []])
  },
)

const contact = { agentId: '1', name: '沈砚', phoneNumber: '129' }
/**
 * Dials with tools that succeed at once. `tools` comes last in `given`, so a test can replace a
 * single step with one that fails.
 */
function dial(tools: Partial<NonNullable<Parameters<typeof createOutgoingCall>[2]>> = {}) {
  const { line } = fakeLine()
  const page = openPage()
  const openCallPage = vi.fn(async () => true)
  const showVoiceTimeDialog = vi.fn()
  const given = {
    preparePhoneCall: async () => contact,
    openCallLine: () => line,
    showVoiceTimeDialog,
    openCall: openCallPage,
    ...tools,
  }
  return { line, page, openCallPage, showVoiceTimeDialog, call: createOutgoingCall(page, '129', given) }
}

test('an outgoing call rings for at least two seconds, and does not open if the user hangs up meanwhile', async () => {
  const quick = dial()
  await passTime(2100)
  // The line is ready immediately, so only the minimum ringing time keeps the status at `dialing`.
  // By 2300 ms the call is being connected, and by 2700 ms its page has opened.
  expect(quick.call.state.get().status).toBe('dialing')
  await passTime(200)
  expect(quick.call.state.get().text).toBe('正在接通...')
  await passTime(400)
  expect([quick.openCallPage.mock.calls.length, quick.page.close.mock.calls]).toEqual([1, [[true]]])

  // Hanging up right away, while it rings, and in the short time between ringing and the opening
  // of the page.
  for (const moment of [0, 1000, 2300]) {
    const { line, page, openCallPage, call } = dial()
    await passTime(moment)
    call.hangUp()
    await passTime(5000)
    expect([openCallPage.mock.calls.length, page.close.mock.calls]).toEqual([0, [[false]]])
    if (moment > 0) expect(line.end).toHaveBeenCalledWith('USER_HANGUP')
  }
})

test('the app tells the service again that a call has ended if the first request fails', async () => {
  // Only the first request fails, so the second one within the minute succeeds.
  const endVoiceCall = vi.fn(async (): Promise<unknown> => undefined).mockRejectedValueOnce(new TypeError('offline'))
  const line = openCallLine('1', 'QQ', {
    tryMicrophone: async () => {},
    startVoiceCall: async () => ({ callId: 'c', socketUrl: 'wss://a', remainingSeconds: 9 }),
    endVoiceCall,
    createCallSocket: () => fakeLine().line.socket,
  })
  await line.ready
  // The counter is shared by the whole module, so only its increase can be compared.
  const before = endedCalls.get()
  line.end('USER_HANGUP')
  await passTime(60_000)
  expect([endVoiceCall.mock.calls.length, endedCalls.get() - before]).toEqual([2, 1])
})

test('a call is ended if its page fails to open', async () => {
  const { line, page } = dial({ openCall: () => Promise.reject(new Error('offline')) })
  await passTime(10_000)
  expect([line.end.mock.calls.length > 0, page.alive]).toEqual([true, false])
})

test('the page shows why a call failed, and then closes unless voice time is missing', async () => {
  const fail = (code: number, message: string, tools = {}) =>
    dial({ preparePhoneCall: () => Promise.reject(new ApiException(message, code)), ...tools })
  const short = fail(40202, '没有时长了')
  await passTime(10_000)
  expect([short.call.state.get().text, short.showVoiceTimeDialog.mock.calls, short.page.alive]).toEqual([
    '语音时长不足',
    [['没有时长了']],
    true,
  ])
  // The result `true` stands for a visit to the store. The page then closes, whereas it stays open
  // above, where the dialog returns nothing.
  const shopped = fail(40202, '没有时长了', { showVoiceTimeDialog: async () => true })
  await passTime(10_000)
  expect(shopped.page.close.mock.calls).toEqual([[false]])
  const busy = fail(500, '线路忙')
  // The reason stays readable for at least three seconds, and the page is closed by 4100 ms.
  await passTime(3000)
  expect([busy.call.state.get().text, busy.page.alive]).toEqual(['线路忙', true])
  await passTime(1100)
  expect(busy.page.close.mock.calls).toEqual([[false]])
})

test('reads a started call from a nested answer and from a JSON string', () => {
  const call = { call_id: 'c', socket_url: 'wss://a', remaining_voice_seconds: '12' }
  const read = { callId: 'c', socketUrl: 'wss://a', remainingSeconds: 12 }
  for (const answer of [
    call,
    { result: call },
    { data: { result: call } },
    { ...call, data: '好' },
    JSON.stringify({ data: call }),
  ])
    expect(readStartedCall(answer)).toEqual(read)
})

test('after a visit to the store, the call no longer says that there is too little voice time', async () => {
  const { call, phase } = await openCall(fakeLine(Promise.reject(new ApiException('通话时长不足', 40202))))
  expect(call.state.get()).toMatchObject({ isVoiceUsedUp: true, errorDetail: '通话时长不足' })
  // The fake dialog returns nothing, so the call doesn't do this by itself.
  call.returnFromShop()
  expect([call.state.get().isVoiceUsedUp, call.state.get().errorDetail]).toEqual([false, '重新连接后继续通话'])
  call.retry()
  // `start` reports `begun` before its first `await`, so the phase changes at once, although this
  // line would fail again.
  expect(phase()).toBe('starting')
})
