import type { Service } from '../../server'
import { GAME_PRICES } from '../../shared/play/gamePrices'

/** The prices in the game centre. Each game has its own file. */
export default function addGames({ get }: Service) {
  get('/deziv/games/pricing', () => {
    const { turtleSoup, undercover, davinci } = GAME_PRICES
    return { turtleSoup, undercover, davinci }
  })
}
