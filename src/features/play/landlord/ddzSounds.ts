/*
 * Chooses and plays the sounds of a match. `soundOf` turns an action into a name and a volume,
 * which are just the arguments that `play` takes.
 */
import type { Page } from '@/core/router'
import { createGameSounds } from '../games'
import { hasUserWon, type LandlordAction, type LandlordMatch } from './landlordMatch'

export interface DdzSounds {
  play(name: string, volume?: number): void
}

/** Uses several players in turn, so that a sound doesn't stop the one before. */
export function createDdzSounds(page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>): DdzSounds {
  const players = [0, 1, 2].map(() => createGameSounds(page))
  let turn = 0
  // The players take turns as 0, 1, 2 and 0 again, so the fourth sound is the first to reuse a
  // player.
  return { play: (name, volume) => players[turn++ % players.length]?.play(`audio/ddz/${name}.wav`, volume) }
}

/** Returns the sound of an action and its volume. */
export function soundOf({ actionType, category }: LandlordAction, match: LandlordMatch): [string, number] | undefined {
  switch (actionType) {
    case 'PLAY':
      if (category === 'ROCKET') return ['rocket', 1]
      if (category === 'BOMB') return ['bomb', 1]
      // Picks one of four sounds at random, numbered 1 to 4, because `Math.random()` stays below
      // 1.
      return [`card-place-${1 + Math.floor(Math.random() * 4)}`, 1]
    case 'PASS':
      return ['card-slide-5', 0.7]
    case 'BID':
      return ['card-fan-2', 0.8]
    case 'REDEAL':
      return ['card-shuffle', 0.8]
    case 'SETTLE':
      // The match decides between the two sounds, so it must already contain the result.
      return hasUserWon(match) ? ['win', 1] : ['lose', 0.8]
    default:
      return undefined
  }
}
