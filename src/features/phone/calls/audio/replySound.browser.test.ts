/*
 * Plays a piece with a `fetch` that rejects and an `Audio` that fails during playback, and expects
 * the promise of `play` to resolve all the same.
 */
import { expect, test, vi } from 'vitest'
import { createReplySound } from './replySound'

/** A second of sound from a server whose files can be played, but not read. */
class FarSound extends EventTarget {
  duration = 1
  play = async () => {}
  pause() {}
  removeAttribute() {}
  constructor() {
    super()
    // Fires in a later task, so that a listener added right after construction still receives it.
    setTimeout(() => this.dispatchEvent(new Event('canplaythrough')))
  }
}

test('a piece of a reply counts as played when its sound fails half-way', async () => {
  const opened: FarSound[] = []
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('another host')))
  vi.stubGlobal('Audio', function open() {
    const sound = new FarSound()
    opened.push(sound)
    return sound
  })
  const sound = createReplySound()
  const piece = { index: 0, url: 'https://sounds.example/1.mp3' }
  const ended = sound.play(await sound.load(piece, new AbortController().signal))
  opened[0]?.dispatchEvent(new Event('error'))
  await expect(ended).resolves.toBeUndefined()
  sound.close()
  vi.unstubAllGlobals()
})
