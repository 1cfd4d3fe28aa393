import { expect, test, vi } from 'vitest'
import { createGameMusic } from './gameMusic'
import { createGameSounds } from './gameSounds'

function makeTools() {
  const element = Object.assign(new EventTarget(), {
    play: vi.fn(async () => {}),
    pause: vi.fn(),
    removeAttribute: vi.fn(),
    currentTime: 0,
    duration: Number.NaN,
    ended: false,
  })
  const tools = { makeElement: () => element as unknown as HTMLAudioElement, findFile: async () => undefined }
  return { element, tools }
}

const page = { alive: true, onClose: () => () => {}, isCurrent: () => true }
const settled = () => new Promise((done) => setTimeout(done, 5))

test('music that was turned off stays off in the next game until the user turns it on', async () => {
  const options = { asset: 'audio/licensed/game_gomoku_calm.mp3', preferenceKey: 'test_music', volume: 0.5 }
  const first = makeTools()
  const music = createGameMusic(page, { ...options, tools: first.tools })
  await settled()
  expect(first.element.play).toHaveBeenCalledTimes(1)
  music.toggle()
  expect(first.element.pause).toHaveBeenCalled()

  const { element, tools } = makeTools()
  const next = createGameMusic(page, { ...options, tools })
  await settled()
  expect([next.isOn.get(), element.play.mock.calls.length]).toEqual([false, 0])
  next.toggle()
  await settled()
  expect(element.play).toHaveBeenCalledTimes(1)
})

test('the same sound is not played twice within 90 milliseconds', async () => {
  const { element, tools } = makeTools()
  const sounds = createGameSounds(page, tools)
  const now = vi.spyOn(performance, 'now').mockReturnValue(1000)
  const play = async (asset: string, at: number) => {
    now.mockReturnValue(at)
    sounds.play(`audio/licensed/${asset}.ogg`)
    await settled()
  }
  await play('game_sfx_notice', 1000)
  await play('game_sfx_notice', 1089)
  expect(element.play).toHaveBeenCalledTimes(1)
  await play('game_sfx_notice', 1090)
  await play('game_sfx_result', 1100)
  expect(element.play).toHaveBeenCalledTimes(3)
  now.mockRestore()
})
