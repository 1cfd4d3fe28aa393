import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { createSoundPlayer } from './soundPlayer'

/** A tenth of a second of silence. */
function silence(): string {
  const samples = 800
  const view = new DataView(new ArrayBuffer(44 + samples))
  const write = (at: number, text: string) => {
    for (const [index, sign] of [...text].entries()) view.setUint8(at + index, sign.charCodeAt(0))
  }
  write(0, 'RIFF')
  view.setUint32(4, 36 + samples, true)
  write(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true)
  view.setUint16(22, 1, true)
  view.setUint32(24, 8000, true)
  view.setUint32(28, 8000, true)
  view.setUint16(32, 1, true)
  view.setUint16(34, 8, true)
  write(36, 'data')
  view.setUint32(40, samples, true)
  // Samples of 8 bits are unsigned, so silence is the middle value 128, not 0. At 8000 a second,
  // 800 of them last 0.1 seconds.
  new Uint8Array(view.buffer, 44).fill(128)
  return URL.createObjectURL(new Blob([view.buffer], { type: 'audio/wav' }))
}

test('a browser plays a sound to its end, if necessary after the first tap', async () => {
  const address = silence()
  const phases: string[] = []
  const player = createSoundPlayer({ alive: true, onClose: () => () => {} }, { kind: 'voice' })
  player.state.watch(({ phase }) => phases.at(-1) !== phase && phases.push(phase))
  expect(await player.play(address)).toBe(true)
  // A browser that refuses to play before a tap leaves the phase at paused, although `play`
  // resolved to true.
  if (phases.includes('paused')) await userEvent.click(document.body)
  await expect.poll(() => phases.at(-1)).toBe('idle')
  expect(phases).toContain('playing')
})
