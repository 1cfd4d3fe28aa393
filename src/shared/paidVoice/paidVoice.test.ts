/*
 * Checks when the speech of a line is priced, ordered, played and stopped, and what the user is
 * told if that fails. The sound player, the energy and the service are replaced by fakes, while
 * the outbox that gives out the request ids is the real one. The tests set failures and quote
 * fields in `service` and `sound`, and the fakes record orders and played addresses there.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ApiException, RequestFailure } from '@/core/api'
import type { SoundState } from '@/core/media/soundPlayer'
import { toastSlot } from '@/ui/feedback/slots'
import { createPaidVoice } from '.'
import type { VoiceQuote, VoiceRoad } from './api'

/** Node can't play sounds, so this only records what is played. */
const sound = vi.hoisted(() => ({ played: [] as string[], isBroken: false }))
vi.mock('@/core/media/soundPlayer', async () => {
  const { stateHolder } = await import('@/core/holders')
  const silent: SoundState = { address: '', phase: 'idle', position: 0, length: 0 }
  return {
    createSoundPlayer() {
      const state = stateHolder(silent)
      const stop = () => state.set(silent)
      return {
        state,
        stop,
        toggle: async () => stop(),
        async play(address: string) {
          // `start` in the tested code relies on this order: the last sound stops first, which
          // resets `playing`, and a broken sound throws while the phase is still idle.
          stop()
          if (sound.isBroken) throw new Error('no sound')
          sound.played.push(address)
          state.set({ ...silent, address, phase: 'playing' })
          return true
        },
      }
    },
  }
})
vi.mock('../energy', () => ({ energyOverview: { refresh: async () => {} } }))

/** Replaces the service. Voices are stored by their path. */
const service = vi.hoisted(() => ({
  made: new Map<string, string>(),
  orders: [] as [path: string, cost: number, requestId: string][],
  quote: {} as Partial<VoiceQuote>,
  quotes: 0,
  fail: undefined as Error | undefined,
}))
vi.mock('./api', () => {
  const describe = (path: string): VoiceQuote => {
    const audioUrl = service.made.get(path) ?? ''
    const rest = { available: true, processing: false, energyCost: 12, billableCharacters: 48 }
    // `service.quote` comes last, so it overrides even a stored voice: `{ audioUrl: '' }` hides
    // the URL of speech that was made.
    return { ...rest, generated: audioUrl !== '', audioUrl, ...service.quote }
  }
  return {
    async fetchVoiceQuote({ path }: VoiceRoad) {
      service.quotes++
      return describe(path)
    },
    async makeVoice({ path }: VoiceRoad, cost: number, requestId: string) {
      // Orders are recorded before they can fail, so the tests also see the request ids of failed
      // ones.
      service.orders.push([path, cost, requestId])
      const { fail } = service
      // Cleared before it is thrown, so one failure hits one order and the next try succeeds.
      service.fail = undefined
      if (fail) throw fail
      service.made.set(path, `${path}.wav`)
      return describe(path)
    },
  }
})

beforeEach(() => {
  Object.assign(sound, { played: [], isBroken: false })
  Object.assign(service, { made: new Map(), orders: [], quote: {}, quotes: 0, fail: undefined })
  toastSlot.clear()
})

/**
 * Each call is like a new visit to the page: no address is known yet, but the speech in
 * `service.made` is still there.
 */
function open(place = 'chat') {
  const page = { alive: true, onClose: () => () => {} }
  const confirm = vi.fn(async (_quote: VoiceQuote) => true)
  const voice = createPaidVoice(page, { roadOf: (id) => ({ path: `/${place}/${id}` }), confirm })
  return { page, confirm, voice }
}

test('the voice of a message is paid for once, and a second tap stops it', async () => {
  const { voice, confirm } = open()
  await Promise.all([voice.toggle('1'), voice.toggle('1'), voice.toggle('2')])
  expect([voice.state.get().playing, service.quotes, service.orders.length]).toEqual(['1', 1, 1])
  expect(service.orders[0]?.[1]).toBe(12)
  await voice.toggle('1')
  expect(voice.state.get()).toEqual({ playing: '', busy: new Set() })
  await voice.toggle('1')
  // at the next visit the speech is already made
  await open().voice.play('1')
  // The three plays are the first tap, the tap after the stop, which uses the known address, and
  // the new visit. The first and the last load a quote, and just the first has to confirm a price.
  expect([sound.played.length, service.quotes, confirm.mock.calls.length]).toEqual([3, 2, 1])
})

test('several voices can load at the same time if they are started with play', async () => {
  const { voice } = open('date')
  await Promise.all([voice.play('1'), voice.play('2'), voice.play('1')])
  expect([sound.played, voice.state.get().playing]).toEqual([['/date/1.wav', '/date/2.wav'], '2'])
})

test('after any failure, the next try uses the same request id', async () => {
  const { voice, confirm } = open('unsure')
  for (const failure of [new RequestFailure('timeout'), new ApiException('语音生成失败')]) {
    service.fail = failure
    await voice.play('1')
    expect(toastSlot.get()?.text).toBeTruthy()
  }
  // Now the speech is made but the answer has no URL, so the order counts as unclear and its id
  // must be kept.
  service.quote = { audioUrl: '' }
  await voice.play('1')
  expect(toastSlot.get()?.text).toBe('语音结果暂未就绪')
  service.quote = {}
  // Otherwise the quote would already have the URL, and there would be no fourth order whose id
  // could be compared.
  service.made.clear()
  await voice.play('1')
  const ids = new Set(service.orders.map(([, , requestId]) => requestId))
  expect([ids.size, service.orders.length, confirm.mock.calls.length, sound.played.length]).toEqual([1, 4, 4, 1])
})

test.each<[VoiceQuote | object, string]>([
  [{ available: false, generated: true, audioUrl: 'a' }, '这个智能体还没有配置音色'],
  [{ processing: true }, '语音正在生成，请稍等一下'],
])('the voice offer %j costs nothing and shows "%s"', async (quote, told) => {
  service.quote = quote
  const { voice, confirm } = open()
  await voice.play('1')
  expect([toastSlot.get()?.text, confirm.mock.calls.length, sound.played]).toEqual([told, 0, []])
})

test('no voice is made if the user declines or has left the page', async () => {
  const { voice, confirm, page } = open()
  confirm.mockResolvedValueOnce(false)
  await voice.play('1')
  expect([service.orders, voice.state.get().busy.size]).toEqual([[], 0])
  const late = voice.play('1')
  // The quote is still loading here, so `findAddress` gives up before it asks for the price.
  page.alive = false
  await late
  expect([service.orders, sound.played]).toEqual([[], []])
})

test('a voice that could not be played is loaded again at the next tap, without a new order', async () => {
  const { voice } = open()
  sound.isBroken = true
  await voice.play('1')
  expect([toastSlot.get()?.text, voice.state.get().playing]).toEqual(['语音播放失败', ''])
  sound.isBroken = false
  await voice.play('1')
  // The failed play forgot the address, so the second try loads a second quote. That one has the
  // URL, so there is still one order.
  expect([service.quotes, service.orders.length, voice.state.get().playing]).toEqual([2, 1, '1'])
})
