import type { Service } from '../../server'
import { GAME_PRICES } from '../../shared/play/gamePrices'

/** The game centre. Each game has a file of its own. */
export default function addGames({ get }: Service) {
  get('/deziv/games/pricing', () => {
    const { turtleSoup, undercover, davinci } = GAME_PRICES
    return { turtleSoup, undercover, davinci }
  })
}
