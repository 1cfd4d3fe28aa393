import { createSoundPlayer, type SoundOptions } from '@/core/media/soundPlayer'
import type { Page } from '@/core/router'
import { assetUrl } from '@/ui/assetUrl'

export interface GameSoundPlayer {
  /** A newer sound cuts off the one before. Nobody hears of a sound that can't be played. */
  play(asset: string, volume?: number): void
}

/** The same sound twice within this time is one: several pieces of a game tell of the same thing. */
const ONE_SOUND = 90

/** A game's short sounds. A covered game makes none, though it goes on. */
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
