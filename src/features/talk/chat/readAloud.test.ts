/*
 * Follows a tap on a reply through the speech request to the sound player, and checks the requests
 * sent, the energy paid, the phase shown and the error texts. The player is a fake with a real
 * state holder, so its phase changes still reach the code under test. The simulated service can
 * delay, refuse or lose an answer at `/ai/TTS`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SoundOptions, SoundState } from '@/core/media/soundPlayer'
import { runTestService } from '@/core/testKit'
import { readCardText } from '@/shared/messageText/cardText'
import { aiPricing, loadBillingConfig, speechPrice } from '@/shared/pricing'
import { bannerSlot, snackSlot } from '@/ui/feedback/slots'
import type { ChatMessage } from './records/message'
import { openReadyChat, runFastClock, type TestChat, waitUntil } from './testKit'

/** Node can't play sounds, so this only records what would be played. */
const sound = vi.hoisted(() => ({ played: [] as string[], end: () => {} }))
// The factory is hoisted above the imports, so it loads `stateHolder` itself and may only use
// `sound` because that is hoisted too.
vi.mock('@/core/media/soundPlayer', async () => {
  const { stateHolder } = await import('@/core/holders')
  const silent: SoundState = { address: '', phase: 'idle', position: 0, length: 0 }
  return {
    createSoundPlayer(_page: unknown, _options: SoundOptions) {
      const state = stateHolder(silent)
      const stop = () => state.set(silent)
      // Lets a test end playback as if the sound had finished. It belongs to the player created
      // last.
      sound.end = stop
      return {
        state,
        stop,
        async play(address: string) {
          sound.played.push(address)
          state.set({ ...silent, address, phase: 'playing' })
          return true
        },
      }
    },
  }
})

const app = runTestService()
runFastClock()
beforeEach(() => {
  sound.played = []
})
afterEach(() => {
  for (const slot of [bannerSlot, snackSlot]) slot.clear()
})

const speeches = () => app.service.seen.filter(({ path }) => path === '/ai/TTS').length
const repliesOf = (chat: TestChat): ChatMessage[] => chat.state.get().messages.filter(({ role }) => role === 'ai')

test('speech is generated once for each reply, and a tap during playback stops it', async () => {
  const chat = await openReadyChat()
  const [reply] = repliesOf(chat) as [ChatMessage]
  // The second tap finds the same reply in phase `loading` and returns without a request.
  await Promise.all([chat.readAloud(reply), chat.readAloud(reply)])
  expect([chat.readingAloud.get(), speeches()]).toEqual([{ messageId: reply.id, phase: 'playing' }, 1])
  await chat.readAloud(reply)
  expect(chat.readingAloud.get().phase).toBe('idle')
  // The reply is read from the state again because the stored copy now has its `voiceUrl`. The old
  // `reply` object lacks it and would cause another request.
  await chat.readAloud(repliesOf(chat)[0] as ChatMessage)
  expect([sound.played.length, speeches()]).toEqual([2, 1])
  sound.end()
  expect(chat.readingAloud.get().phase).toBe('idle')
})

test('speech costs what its button says', async () => {
  const purse = app.service.state.people.get('20001')?.purse
  const chat = await openReadyChat()
  await loadBillingConfig()
  const [reply] = repliesOf(chat) as [ChatMessage]
  // The number is copied here because `purse` is the service's live object and changes with the
  // charge.
  const before = purse?.energy ?? 0
  await chat.readAloud(reply)
  expect(before - (purse?.energy ?? 0)).toBe(speechPrice(aiPricing.get(), readCardText(reply.content)))
})

test('speech whose answer was lost is requested again with the same id, even after reopening the chat', async () => {
  const chat = await openReadyChat()
  app.service.faults.add({ path: '/ai/TTS', times: 1, loseAnswer: true })
  await chat.readAloud(repliesOf(chat)[0] as ChatMessage)
  const next = await openReadyChat()
  const [reply, older] = repliesOf(next) as [ChatMessage, ChatMessage]
  // An empty `voiceUrl` forces a request even if the reloaded reply already has its speech. The
  // outbox key consists of message id and content, so the same reply finds the lost entry and its
  // id, while `older` gets a new one.
  await next.readAloud({ ...reply, voiceUrl: '' })
  await next.readAloud(older)
  const asked = app.service.seen.filter(({ path }) => path === '/ai/TTS').map(({ body }) => body)
  const [first, second, third] = asked.map((body) => (body as { request_id: string }).request_id)
  expect([first === second, second === third, next.readingAloud.get().phase]).toEqual([true, false, 'playing'])
})

test('speech that arrives after the user has tapped another reply is not played', async () => {
  const chat = await openReadyChat()
  const [newer, older] = repliesOf(chat) as [ChatMessage, ChatMessage]
  app.service.faults.add({ path: '/ai/TTS', times: 1, delay: 2000 })
  const slow = chat.readAloud(newer)
  // Makes sure that the slow request has started, so that the tap on `older` really comes second.
  await waitUntil(chat.readingAloud, ({ phase }) => phase === 'loading')
  await chat.readAloud(older)
  // Only after the late answer has arrived does a single played sound prove that it was dropped.
  await slow
  expect([chat.readingAloud.get(), sound.played.length]).toEqual([{ messageId: older.id, phase: 'playing' }, 1])
})

// The first two messages are recognized by a part of their text. The third matches nothing, so its
// technical wording is replaced by the general failure text.
test.each([
  ['该智能体音色不存在', '这个智能体还没有配置音色，暂时无法播放语音'],
  ['能量不足，请先充值', '能量不足，暂时无法生成语音'],
  ['内部错误 0x3', '语音生成失败，请稍后重试'],
])('the speech error "%s" is shown as "%s"', async (message, told) => {
  const chat = await openReadyChat()
  app.service.faults.add({ path: '/ai/TTS', times: 1, refuse: { code: 400, message } })
  await chat.readAloud(repliesOf(chat)[0] as ChatMessage)
  expect([snackSlot.get()?.text, chat.readingAloud.get().phase]).toEqual([told, 'idle'])
})

test('only the text of an HTML reply is read aloud, and speech stops when the reply changes or the chat reloads', async () => {
  const { messages } = app.service.state.chatOf('20001', '10001')
  const text = '<style>p{color:red}</style><div style="padding:18px"><p>在看海。</p></div>'
  // Added before the chat opens, so that it is loaded as the newest reply and comes first in
  // `repliesOf`.
  messages.push({ id: '999000', from: 'agent', text, createdAt: Date.now() })
  const chat = await openReadyChat()
  const [card] = repliesOf(chat) as [ChatMessage]
  await chat.readAloud(card)
  const asked = app.service.seen.findLast(({ path }) => path === '/ai/TTS')?.body
  expect([asked, chat.readingAloud.get().phase]).toEqual([expect.objectContaining({ text: '在看海。' }), 'playing'])
  chat.openRetelling()
  // The new text no longer equals the spoken one, which stops playback. It also needs its own
  // speech, hence the second request below.
  await chat.applyRetell('在看山。')
  expect(chat.readingAloud.get().phase).toBe('idle')
  await chat.readAloud(repliesOf(chat)[0] as ChatMessage)
  expect([speeches(), chat.readingAloud.get().phase]).toEqual([2, 'playing'])
  await chat.loadChat()
  expect(chat.readingAloud.get().phase).toBe('idle')
})
