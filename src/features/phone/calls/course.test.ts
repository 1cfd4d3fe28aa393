/*
 * Checks the call's state machine without sockets or timers, because `advance` takes the time and
 * the connection as plain values and returns the next state with its orders. In the table, each
 * row gives a start state, one piece of news and the fields that must follow from that single
 * step. The last test chains two steps, feeding the first result into the second, to cover a
 * request that has to wait for a connection. The start states can be shared between rows because
 * `advance` copies the state it is given.
 */
import { expect, test } from 'vitest'
import { advance, type CallCourse, type CallNews, NEW_CALL } from './course'

/**
 * The user's turn comes from `NEW_CALL`. Together with the open ear and the running microphone it
 * meets the three conditions under which `listen` shows 'listening'.
 */
const LISTENING: CallCourse = { ...NEW_CALL, phase: 'listening', ear: 'open', microphone: 'on', clock: 'runs' }
/**
 * One request is out and unanswered. The microphone is still off, so 'ready' moves it to 'opening'
 * and the phase stays 'preparingAsr' until the first sound. `advance` never compares `dueAt` with
 * the time; the news 'waited' stands for the deadline.
 */
const PREPARING: CallCourse = { ...NEW_CALL, phase: 'preparingAsr', ear: 'asked', timesAsked: 1, dueAt: 3000 }
/**
 * The ear stays open from `LISTENING`. When the turn goes back to the user, the phase is therefore
 * 'listening' at once, and 'listen' is still ordered for the new turn.
 */
const SPEAKING: CallCourse = { ...LISTENING, phase: 'speaking', isUsersTurn: false }
/**
 * It is still the user's turn and the clock still runs: muting closes the ear but doesn't stop the
 * use of voice time.
 */
const MUTED: CallCourse = { ...LISTENING, phase: 'paused', isMuted: true, ear: 'closed', microphone: 'off' }

const speech = (phase: 'hearingSpeech' | 'recognizing'): CallNews => ({ what: 'speech', phase, status: '', text: '在' })
/**
 * This counts as late while the agent speaks or the user is heard, and then the whole state stays
 * as it was, including its status.
 */
const synthesizing: CallNews = { what: 'working', phase: 'synthesizing', status: '' }

// `toMatchObject` compares only the fields a row names, so a row without `orders` says nothing
// about them. A given array must match in length and sequence: `[]` proves that nothing is
// ordered, and 'silence' has to come before 'listen'.
test.each<[string, CallCourse, CallNews, Partial<CallCourse> & { orders?: string[] }]>([
  [
    'requests speech recognition when the call connects',
    NEW_CALL,
    { what: 'connected' },
    { ear: 'asked', dueAt: 4000, orders: ['listen'] },
  ],
  [
    'does not repeat a request for recognition that was sent while ringing',
    NEW_CALL,
    { what: 'created', hasAsked: true },
    { ear: 'asked', orders: [] },
  ],
  [
    "does not request recognition again when the service's greeting follows",
    PREPARING,
    { what: 'greeted' },
    { orders: [] },
  ],
  [
    'opens the microphone and starts the clock when recognition is running',
    PREPARING,
    { what: 'ready' },
    { microphone: 'opening', clock: 'runs', timesAsked: 0 },
  ],
  [
    'stops recognition if the user is muted when it starts',
    { ...MUTED, clock: 'none' },
    { what: 'ready' },
    { ear: 'closed', orders: ['stopListening'] },
  ],
  [
    'requests recognition again if it has not started in time',
    PREPARING,
    { what: 'waited' },
    { timesAsked: 2, orders: ['listen'] },
  ],
  [
    'fails if recognition has not started after eight requests',
    { ...PREPARING, timesAsked: 8 },
    { what: 'waited' },
    { phase: 'error', orders: [] },
  ],
  [
    'requests recognition again soon when the service is busy',
    LISTENING,
    { what: 'busy' },
    { phase: 'preparingAsr', dueAt: 1350 },
  ],
  [
    'waits longer to request recognition if the service is busy while the agent speaks',
    SPEAKING,
    { what: 'busy' },
    { phase: 'speaking', dueAt: 4000 },
  ],
  [
    'tries again after the second error of recognition',
    { ...PREPARING, errors: 1 },
    { what: 'deaf', message: '' },
    { phase: 'preparingAsr', dueAt: 1600 },
  ],
  [
    'fails at the third error of recognition',
    { ...PREPARING, errors: 2 },
    { what: 'deaf', message: '忙' },
    { phase: 'error', errorDetail: '忙' },
  ],
  [
    'lets the agent finish and stops the clock when the connection is lost',
    SPEAKING,
    { what: 'lost' },
    { phase: 'speaking', ear: 'closed', clock: 'held' },
  ],
  [
    'shows that it is connecting when the connection is lost while the user speaks',
    { ...LISTENING, phase: 'hearingSpeech', liveText: '在' },
    { what: 'lost' },
    { phase: 'connectingSocket', liveText: '' },
  ],
  ['stays paused when the connection is lost while the user is muted', MUTED, { what: 'lost' }, { phase: 'paused' }],
  [
    'stays paused and continues the clock when the connection of a muted user is back',
    { ...MUTED, clock: 'held', status: '通话通道断开，正在重连…' },
    { what: 'connected' },
    { phase: 'paused', status: '麦克风已暂停', clock: 'runs', orders: [] },
  ],
  [
    "silences the agent's last reply when the user starts to speak",
    LISTENING,
    speech('hearingSpeech'),
    { phase: 'hearingSpeech', liveText: '在', orders: ['silence'] },
  ],
  [
    'ignores speech that is recognized after the user was muted',
    MUTED,
    speech('hearingSpeech'),
    { phase: 'paused', liveText: '' },
  ],
  [
    'keeps showing that the agent speaks while more of its reply is synthesized',
    SPEAKING,
    synthesizing,
    { phase: 'speaking' },
  ],
  [
    "starts the user's turn when the reply has been played",
    SPEAKING,
    { what: 'spoken' },
    { phase: 'listening', isUsersTurn: true, orders: ['listen'] },
  ],
  [
    'pauses when the reply has been played while the user is muted',
    { ...SPEAKING, isMuted: true },
    { what: 'spoken' },
    { phase: 'paused', orders: [] },
  ],
  [
    "silences the agent and starts the user's turn when the service cuts a reply off",
    SPEAKING,
    { what: 'cut' },
    { phase: 'listening', orders: ['silence', 'listen'] },
  ],
  [
    'changes nothing when the service cuts off a reply that is over',
    LISTENING,
    { what: 'cut' },
    { phase: 'listening', orders: [] },
  ],
  [
    "tells the service and starts the user's turn when the user interrupts the agent",
    SPEAKING,
    { what: 'interrupted' },
    { phase: 'listening', orders: ['interrupt', 'listen'] },
  ],
  [
    'turns the microphone off but lets the agent finish when the user is muted',
    SPEAKING,
    { what: 'muted' },
    { phase: 'speaking', microphone: 'off', clock: 'runs' },
  ],
  [
    "pauses and stops recognition when the user is muted in the user's turn",
    LISTENING,
    { what: 'muted' },
    { phase: 'paused', microphone: 'off', orders: ['stopListening'] },
  ],
  [
    'requests recognition when the user is no longer muted',
    MUTED,
    { what: 'unmuted' },
    { phase: 'preparingAsr', orders: ['listen'] },
  ],
  [
    'ignores unmuting after an error',
    { ...MUTED, phase: 'error' },
    { what: 'unmuted' },
    { phase: 'error', isMuted: true, orders: [] },
  ],
  ['does not start again after its end', { ...LISTENING, phase: 'ended' }, { what: 'begun' }, { phase: 'ended' }],
  [
    'no longer says that voice time is used up after a visit to the store',
    { ...NEW_CALL, phase: 'ended', status: '语音时长已用完', isVoiceUsedUp: true },
    { what: 'shopped' },
    { phase: 'ended', status: '通话已结束', isVoiceUsedUp: false },
  ],
])('a call %s', (_, call, news, next) => {
  // Expected deadlines are 1000 plus the wait: 4000 after a request (3000), 1350 when busy in the
  // user's turn (350), 1600 after an error (600).
  expect(advance(call, news, { time: 1000, isConnected: true })).toMatchObject(next)
})

test('a call requests speech recognition only once there is a connection', () => {
  // Unmuting clears `isMuted` first, then `ask` returns before it adds an order or counts an
  // attempt, so time spent offline uses up none of the eight requests.
  const offline = advance(MUTED, { what: 'unmuted' }, { time: 0, isConnected: false })
  // An infinite `dueAt` means that no retry is scheduled: the news 'connected' triggers the
  // request instead.
  expect(offline).toMatchObject({ phase: 'connectingSocket', orders: [], dueAt: Number.POSITIVE_INFINITY })
  const online = advance(offline, { what: 'connected' }, { time: 0, isConnected: true })
  // Exactly one order, since each step starts with an empty list and 'connected' asks once.
  expect(online.orders).toEqual(['listen'])
})
