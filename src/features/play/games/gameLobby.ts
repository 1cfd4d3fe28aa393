import { type AsyncHolder, asyncHolder } from '@/core/holders'
import type { Page } from '@/core/router'

export interface GameLobby<Home> {
  /** What the lobby shows: friends, prices, open and finished games. */
  readonly home: AsyncHolder<Home>
  /** Opens a page with `show`, and reloads the lobby when the user comes back. */
  visit(show: () => Promise<unknown>): Promise<void>
}

/** The base of every lobby. Games that cost energy use `createPaidLobby`. */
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
