import { createSoundPlayer, type SoundOptions } from '@/core/media/soundPlayer'
import type { Page } from '@/core/router'
import { assetUrl } from '@/ui/assetUrl'

export interface GameSoundPlayer {
  /** Stops the last sound. If the new one can't be played, the user isn't told. */
  play(asset: string, volume?: number): void
}

/** The same sound is only played once within this time, because several parts of a game may report the same event. */
const ONE_SOUND = 90

/** A game's short sounds. They are silent while another page covers the game, although the game goes on. */
export function createGameSounds(
  page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>,
  tools?: SoundOptions['tools'],
): GameSoundPlayer {
  const player = createSoundPlayer(page, { kind: 'effect', tools })
  let last: { readonly asset: string; readonly at: number } | undefined
  return {
    play(asset, volume = 1) {
      const now = performance.now()
      const isRepeated = last?.asset === asset && now - last.at < ONE_SOUND
      if (!page.alive || !page.isCurrent() || isRepeated) return
      last = { asset, at: now }
      player.play(assetUrl(asset) ?? '', volume).catch((error) => console.error('游戏音效播放失败:', error))
    },
  }
}
