import { type AsyncHolder, asyncHolder } from '@/core/holders'
import type { Page } from '@/core/router'

export interface GameLobby<Home> {
  /** What the service says of the game: friends, prices, open and ended games. */
  readonly home: AsyncHolder<Home>
  /** Shows a game's page, and loads the lobby anew when the user has come back from it. */
  visit(show: () => Promise<unknown>): Promise<void>
}

/** What every game's lobby does, whatever a game costs. */
export function createGameLobby<Home>(page: Pick<Page, 'alive'>, load: () => Promise<Home>): GameLobby<Home> {
  const home = asyncHolder(load)
  void home.refresh()
  return {
    home,
    async visit(show) {
      await show()
      if (page.alive) await home.refresh()
    },
  }
}
