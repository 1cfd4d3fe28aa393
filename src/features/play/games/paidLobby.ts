import { derivedHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { offerFriends } from '@/shared/findFriends'
import { forSameUser, isLost, outboxFor, setSurely } from '@/shared/outbox'
import { showInAppBanner, tellFailure } from '@/ui/feedback'
import { createGameLobby, type GameLobby } from './gameLobby'

/** What goes out with a start, so that it is paid once, and for no more than the user has seen. */
export interface StartTicket {
  readonly requestId: string
  readonly maxAcceptedCost: number
}

export interface PaidGame<Home, Choice, Game extends { readonly id: string }> {
  readonly title: string
  load(): Promise<Home>
  readCost(home: Home): number
  /** The game that is still open: it goes on free of charge. */
  findOpenId(home: Home): string | undefined
  /** Of all games that the lobby knows, ended ones too. */
  listIds(home: Home): readonly string[]
  /** Says that there are too few friends to play with. */
  findLack?(home: Home): string | undefined
  /** Lets the user choose friends and accept the price. Nothing: they don't want to. */
  choose(home: Home, cost: number): Promise<Choice | undefined>
  /** The same friends once more give the same text. */
  keyOf(choice: Choice): string
  start(choice: Choice, ticket: StartTicket): Promise<Game>
  /** Opens the game's page and resolves when it has closed. `started` is only there for a new game. */
  show(id: string, started?: Game): Promise<unknown>
  /** The game's own kind of message. */
  say(text: string): void
}

export interface PaidLobby<Home> extends GameLobby<Home> {
  /** A game is being made: the main button rests. Also when that began before this page was opened. */
  readonly isStarting: Watchable<boolean>
  /** The main button: goes on with the open game, or lets the user choose, pay and play a new one. */
  startOrContinue(): Promise<void>
  /** Opens a game of the list. */
  openGame(id: string): Promise<void>
}

/** Whatever begins a paid game goes through it; `place` is the game's title. */
export const gameStarts = outboxFor('game', { endsWithRefusal: true })

/** The lobby of a game whose start costs energy. */
export function createPaidLobby<Home, Choice, Game extends { readonly id: string }>(
  page: Pick<Page, 'alive' | 'onClose'>,
  game: PaidGame<Home, Choice, Game>,
): PaidLobby<Home> {
  const lobby = createGameLobby(page, game.load)
  const { home } = lobby
  /** From the request until the user is back in a lobby that knows the new game. */
  const isBusy = stateHolder(false)
  const isOnItsWay = derivedHolder(
    () => gameStarts.state.get().some(({ place, state }) => place === game.title && state === 'sending'),
    [gameStarts.state],
  )
  const isStarting = derivedHolder(() => isBusy.get() || isOnItsWay.get(), [isBusy, isOnItsWay])
  let isAsking = false

  const send = (choice: Choice, maxAcceptedCost: number) =>
    forSameUser(
      gameStarts.send({ place: game.title, key: game.keyOf(choice) }, ({ id: requestId }) =>
        setSurely(() => game.start(choice, { requestId, maxAcceptedCost })),
      ),
    )

  /**
   * After a start that nobody heard of its game may be there already, and one with somebody else would be paid as well.
   * A lobby that couldn't be loaded since doesn't know the game that was left open.
   */
  async function readSureHome(known: Home): Promise<Home | undefined> {
    const isInDoubt = gameStarts.state.get().some((entry) => isLost(entry) && entry.place === game.title)
    if (!isInDoubt && home.state.get().error === undefined) return known
    isBusy.set(true)
    await home.refresh()
    isBusy.set(false)
    const { value, error } = home.state.get()
    if (error) tellFailure(error, '开局失败，请稍后重试', say)
    if (!value || error) return undefined
    const isNew = isInDoubt && game.listIds(value).some((id) => !game.listIds(known).includes(id))
    // a lobby whose main button doesn't go on with it shows it now, with a button of its own
    return isNew && !game.findOpenId(value) ? undefined : value
  }

  async function begin(choice: Choice, cost: number, known: readonly string[]) {
    let started = await send(choice, cost)
    // the late answer to an earlier start, whose game has been played since
    if (known.includes(started.id)) started = await send(choice, cost)
    const { id } = started
    if (page.alive) await lobby.visit(() => game.show(id, started))
    else
      showInAppBanner({ title: game.title, message: '新的一局已经开好，点这里进入', onTap: () => void game.show(id) })
  }

  /** Whoever has left the lobby hears of it as well. */
  const say = (text: string) =>
    page.alive ? game.say(text) : showInAppBanner({ title: game.title, message: text, icon: 'error_outline' })

  // a start that an earlier lobby began has ended: its game may stand here now
  page.onClose(
    isOnItsWay.watch((isRunning) => {
      if (!isRunning && !isBusy.get()) void home.refresh()
    }),
  )

  return {
    ...lobby,
    isStarting,
    openGame: (id) => lobby.visit(() => game.show(id)),
    async startOrContinue() {
      const { value: known } = home.state.get()
      if (!known || isStarting.get() || isAsking) return
      isAsking = true
      const value = await readSureHome(known).finally(() => {
        isAsking = false
      })
      if (!value || !page.alive) return
      const openId = game.findOpenId(value)
      if (openId) return lobby.visit(() => game.show(openId))
      const lack = game.findLack?.(value)
      if (lack) return lobby.visit(() => offerFriends(lack))
      isAsking = true
      const cost = game.readCost(value)
      const choice = await game.choose(value, cost).finally(() => {
        isAsking = false
      })
      if (choice === undefined || !page.alive || isStarting.get()) return
      isBusy.set(true)
      try {
        await begin(choice, cost, game.listIds(value))
      } catch (error) {
        if (!tellEnergyShortage(error, page)) tellFailure(error, '开局失败，请稍后重试', say)
        // it may have been made all the same
        if (page.alive) await home.refresh()
      } finally {
        isBusy.set(false)
      }
    },
  }
}
