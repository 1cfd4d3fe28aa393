/*
 * Drives the sound player with a fake audio element and files that arrive only when a test says
 * so, which makes late loads, refusals and app changes repeatable. A test starts a sound, lets its
 * file arrive, then compares the player's state with the element's fields. The app state and the
 * latest voice and music are shared by all players, so whatever a test leaves open is closed after
 * it.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { tellAppState } from '../appLife'
import { createSoundPlayer, type SoundOptions, type SoundPlayer } from './soundPlayer'

/** As much of a browser's player as ours uses. */
class FakeSound extends EventTarget {
  src = ''
  paused = true
  ended = false
  currentTime = 0
  volume = 1
  muted = false
  duration = Number.NaN
  refusal: string | undefined
  async play() {
    if (this.refusal) throw Object.assign(new Error('refused'), { name: this.refusal })
    this.paused = false
  }
  pause() {
    this.paused = true
    // Unlike a browser's, this event comes at once and even if the sound was already paused. The
    // player reacts to it only in its playing phase.
    this.dispatchEvent(new Event('pause'))
  }
  load = vi.fn()
  removeAttribute() {
    this.src = ''
  }
  tell(event: string, fields: Partial<FakeSound> = {}) {
    // The fields are assigned while the event is being built, so listeners already see them, such
    // as the new `duration` on "durationchange".
    this.dispatchEvent(new Event(event, Object.assign(this, fields) && {}))
  }
}

const open: (() => void)[] = []
afterEach(() => {
  // An app left hidden would make the next test's sounds wait instead of play. `splice` also
  // empties the list, so no player is closed twice.
  tellAppState('resumed')
  for (const close of open.splice(0)) close()
})

function makePlayer(kind: SoundOptions['kind'] = 'voice') {
  const sound = new FakeSound()
  const files = new Map<string, (file?: string) => void>()
  const page = { alive: true, onClose: (listener: () => void) => open.push(listener) }
  const player = createSoundPlayer(page as never, {
    kind,
    tools: {
      makeElement: () => sound as unknown as HTMLAudioElement,
      findFile: (address) => new Promise((found) => void files.set(address, found)),
    },
  })
  // Call it after `play`, which asks for the file before its first wait; earlier it does nothing.
  // It finds no local file, so the player uses the address itself as the source.
  const arrive = (address: string) => files.get(address)?.()
  return { player, sound, arrive }
}

const read = ({ state }: SoundPlayer) => `${state.get().phase} ${state.get().address}`.trim()

test('the sound chosen last plays, even if an earlier choice loads later', async () => {
  const { player, sound, arrive } = makePlayer()
  const first = player.play('https://a/1')
  const second = player.play('https://a/2')
  arrive('https://a/2')
  arrive('https://a/1')
  expect([await first, await second, sound.src]).toEqual([false, true, 'https://a/2'])
  expect(read(player)).toBe('playing https://a/2')
})

test('starting a voice stops another voice, but not the music', async () => {
  const [one, other, music] = [makePlayer(), makePlayer(), makePlayer('music')]
  for (const each of [music, one, other]) {
    const started = each.player.play('https://a/1')
    each.arrive('https://a/1')
    await started
  }
  expect([one, other, music].map(({ player }) => read(player))).toEqual([
    'idle',
    'playing https://a/1',
    'playing https://a/1',
  ])
  expect(one.sound.paused).toBe(true)
})

test('music pauses while the app is in the background, and stops when its page closes', async () => {
  const { player, sound, arrive } = makePlayer('music')
  void player.play('https://a/1')
  // The sound is still loading, so there is nothing to pause yet. When its file arrives, the
  // player counts as playing but leaves the element alone until the app is back.
  tellAppState('hidden')
  arrive('https://a/1')
  await new Promise((done) => setTimeout(done))
  expect(sound.paused).toBe(true)
  tellAppState('resumed')
  expect(sound.paused).toBe(false)
  tellAppState('hidden')
  expect(sound.paused).toBe(true)
  for (const close of open.splice(0)) close()
  tellAppState('resumed')
  expect([sound.paused, sound.src, read(player)]).toEqual([true, '', 'idle'])
})

test('a late "ended" event of the previous sound does not stop the next one', async () => {
  const { player, sound, arrive } = makePlayer()
  const first = player.play('https://a/1')
  arrive('https://a/1')
  await first
  const next = player.play('https://a/2')
  // The phase is loading at this moment, and the player ignores "ended" in it. Otherwise it would
  // stop, and the second `play` would resolve to false.
  sound.tell('ended', { ended: true })
  arrive('https://a/2')
  expect([await next, read(player)]).toEqual([true, 'playing https://a/2'])
})

test('music continues where it was paused, and is idle after its end', async () => {
  const { player, sound, arrive } = makePlayer('music')
  void player.toggle('https://a/1')
  arrive('https://a/1')
  await new Promise((done) => setTimeout(done))
  sound.tell('durationchange', { duration: 90 })
  player.seek(0.5)
  expect(player.state.get()).toMatchObject({ position: 45, length: 90 })
  await player.toggle('https://a/1')
  expect([read(player), sound.paused]).toEqual(['paused https://a/1', true])
  // Resuming skips the reset of `currentTime` that `play` does, so the music goes on at 45.
  // `toggle` doesn't wait for the element to begin, hence the pause on the next line.
  await player.toggle('https://a/1')
  await new Promise((done) => setTimeout(done))
  expect([read(player), sound.currentTime]).toEqual(['playing https://a/1', 45])
  sound.tell('ended', { ended: true })
  expect(read(player)).toBe('idle')
})

test('a sound can start with its own volume, and its volume can change while it plays', async () => {
  const { player, sound, arrive } = makePlayer('effect')
  const heard: unknown[] = []
  for (const volume of [0.7, undefined]) {
    const started = player.play('https://a/1', volume)
    arrive('https://a/1')
    await started
    heard.push(sound.volume)
    // This also becomes the usual volume: the first sound starts at its own 0.7, the second has
    // none and starts at 0.2.
    player.setVolume(0.2)
    heard.push(sound.volume)
  }
  player.setVolume(0)
  expect([...heard, sound.muted]).toEqual([0.7, 0.2, 0.2, 0.2, true])
})

test('a broken sound throws an error, and the next sound can play', async () => {
  const { player, sound, arrive } = makePlayer()
  sound.refusal = 'NotSupportedError'
  const broken = player.play('https://a/1')
  arrive('https://a/1')
  await expect(broken).rejects.toThrow('refused')
  expect(read(player)).toBe('idle')
  sound.refusal = undefined
  const next = player.play('https://a/2')
  arrive('https://a/2')
  expect(await next).toBe(true)
})

test('the first tap prepares idle players for later sounds, but not playing or closed ones', async () => {
  vi.stubGlobal('document', new EventTarget())
  const tap = () => document.dispatchEvent(new Event('click'))
  // Players listen for the first tap from their creation, so the document has to be stubbed
  // before.
  const [waiting, playing, gone] = [makePlayer(), makePlayer('music'), makePlayer()]
  // The listener added last belongs to the third player, so this closes `gone`, which then no
  // longer hears taps.
  open.pop()?.()
  const started = playing.player.play('https://a/1')
  playing.arrive('https://a/1')
  await started
  tap()
  tap()
  // The second tap changes nothing, because the listener works once. The music already has its
  // element, and loading that again would interrupt it.
  expect([waiting, playing, gone].map(({ sound }) => sound.load.mock.calls.length)).toEqual([1, 0, 0])
  // Closing comes before the stub is removed, so that the players still find the document they
  // listened to.
  for (const close of open.splice(0)) close()
  vi.unstubAllGlobals()
})
