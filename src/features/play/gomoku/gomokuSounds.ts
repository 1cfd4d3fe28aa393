/*
 * Provides the sounds of a match for one page: background music and the sound of a stone, each
 * with its own stored preference.
 */
import type { Page } from '@/core/router'
import { createGameMusic, createGameSounds, createGameSwitch } from '../games'

const STONE = 'audio/licensed/game_sfx_piece_step.ogg'

/** The music and the sound of the stones have separate switches. */
export function createGomokuSounds(page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>) {
  const sounds = createGameSounds(page)
  const stones = createGameSwitch('sim_gomoku_sound_enabled')
  return {
    stones,
    music: createGameMusic(page, {
      asset: 'audio/licensed/game_gomoku_calm.mp3',
      preferenceKey: 'sim_gomoku_music_enabled',
      volume: 0.56,
    }),
    // Looks at the switch on each call, so a change applies from the next stone on.
    playStone() {
      if (stones.isOn.get()) sounds.play(STONE)
    },
  }
}

export type GomokuSounds = ReturnType<typeof createGomokuSounds>
