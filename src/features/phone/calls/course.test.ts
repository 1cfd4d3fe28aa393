import { expect, test } from 'vitest'
import { advance, type CallCourse, type CallNews, NEW_CALL } from './course'

const LISTENING: CallCourse = { ...NEW_CALL, phase: 'listening', ear: 'open', microphone: 'on', clock: 'runs' }
const PREPARING: CallCourse = { ...NEW_CALL, phase: 'preparingAsr', ear: 'asked', timesAsked: 1, dueAt: 3000 }
const SPEAKING: CallCourse = { ...LISTENING, phase: 'speaking', isUsersTurn: false }
const MUTED: CallCourse = { ...LISTENING, phase: 'paused', isMuted: true, ear: 'closed', microphone: 'off' }

const speech = (phase: 'hearingSpeech' | 'recognizing'): CallNews => ({ what: 'speech', phase, status: '', text: '在' })
const synthesizing: CallNews = { what: 'working', phase: 'synthesizing', status: '' }

test.each<[string, CallCourse, CallNews, Partial<CallCourse> & { orders?: string[] }]>([
  ['the first wish to be heard', NEW_CALL, { what: 'connected' }, { ear: 'asked', dueAt: 4000, orders: ['listen'] }],
  ['asked while it rang', NEW_CALL, { what: 'created', hasAsked: true }, { ear: 'asked', orders: [] }],
  ['a greeting after that', PREPARING, { what: 'greeted' }, { orders: [] }],
  ['it listens', PREPARING, { what: 'ready' }, { microphone: 'opening', clock: 'runs', timesAsked: 0 }],
  [
    'it listens to nobody',
    { ...MUTED, clock: 'none' },
    { what: 'ready' },
    { ear: 'closed', orders: ['stopListening'] },
  ],
  ['no answer', PREPARING, { what: 'waited' }, { timesAsked: 2, orders: ['listen'] }],
  ['never an answer', { ...PREPARING, timesAsked: 8 }, { what: 'waited' }, { phase: 'error', orders: [] }],
  ['busy', LISTENING, { what: 'busy' }, { phase: 'preparingAsr', dueAt: 1350 }],
  ['busy while the agent talks', SPEAKING, { what: 'busy' }, { phase: 'speaking', dueAt: 4000 }],
  [
    'a second error',
    { ...PREPARING, errors: 1 },
    { what: 'deaf', message: '' },
    { phase: 'preparingAsr', dueAt: 1600 },
  ],
  [
    'a third error',
    { ...PREPARING, errors: 2 },
    { what: 'deaf', message: '忙' },
    { phase: 'error', errorDetail: '忙' },
  ],
  ['the connection is lost', SPEAKING, { what: 'lost' }, { phase: 'speaking', ear: 'closed', clock: 'held' }],
  [
    'the connection is lost in the middle of a word',
    { ...LISTENING, phase: 'hearingSpeech', liveText: '在' },
    { what: 'lost' },
    { phase: 'connectingSocket', liveText: '' },
  ],
  ['the connection is lost while muted', MUTED, { what: 'lost' }, { phase: 'paused' }],
  [
    'and comes back',
    { ...MUTED, clock: 'held', status: '通话通道断开，正在重连…' },
    { what: 'connected' },
    { phase: 'paused', status: '麦克风已暂停', clock: 'runs', orders: [] },
  ],
  ['a first word', LISTENING, speech('hearingSpeech'), { phase: 'hearingSpeech', liveText: '在', orders: ['silence'] }],
  ['a last word after muting', MUTED, speech('hearingSpeech'), { phase: 'paused', liveText: '' }],
  ['sound is made of a reply that is heard already', SPEAKING, synthesizing, { phase: 'speaking' }],
  ['a reply was heard', SPEAKING, { what: 'spoken' }, { phase: 'listening', isUsersTurn: true, orders: ['listen'] }],
  [
    'a reply was heard while muted',
    { ...SPEAKING, isMuted: true },
    { what: 'spoken' },
    { phase: 'paused', orders: [] },
  ],
  ['a reply ends early', SPEAKING, { what: 'cut' }, { phase: 'listening', orders: ['silence', 'listen'] }],
  ['one that is over ends early', LISTENING, { what: 'cut' }, { phase: 'listening', orders: [] }],
  [
    'the user speaks over it',
    SPEAKING,
    { what: 'interrupted' },
    { phase: 'listening', orders: ['interrupt', 'listen'] },
  ],
  ['muted while the agent talks', SPEAKING, { what: 'muted' }, { phase: 'speaking', microphone: 'off', clock: 'runs' }],
  ['muted', LISTENING, { what: 'muted' }, { phase: 'paused', microphone: 'off', orders: ['stopListening'] }],
  ['no longer muted', MUTED, { what: 'unmuted' }, { phase: 'preparingAsr', orders: ['listen'] }],
  ['after an error', { ...MUTED, phase: 'error' }, { what: 'unmuted' }, { phase: 'error', isMuted: true, orders: [] }],
  ['after its end', { ...LISTENING, phase: 'ended' }, { what: 'begun' }, { phase: 'ended' }],
  [
    'back from the shop after its end',
    { ...NEW_CALL, phase: 'ended', status: '语音时长已用完', isVoiceUsedUp: true },
    { what: 'shopped' },
    { phase: 'ended', status: '通话已结束', isVoiceUsedUp: false },
  ],
])('%s', (_, call, news, next) => {
  expect(advance(call, news, { time: 1000, isConnected: true })).toMatchObject(next)
})

test('without a connection nobody is asked; that is done as soon as there is one', () => {
  const offline = advance(MUTED, { what: 'unmuted' }, { time: 0, isConnected: false })
  expect(offline).toMatchObject({ phase: 'connectingSocket', orders: [], dueAt: Number.POSITIVE_INFINITY })
  const online = advance(offline, { what: 'connected' }, { time: 0, isConnected: true })
  expect(online.orders).toEqual(['listen'])
})
