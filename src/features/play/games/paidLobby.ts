import { derivedHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { offerFriends } from '@/shared/findFriends'
import { forSameUser, isLost, outboxFor, setSurely } from '@/shared/outbox'
import { showInAppBanner, tellFailure } from '@/ui/feedback'
import { createGameLobby, type GameLobby } from './gameLobby'

/** Sent with a start, so that the user pays only once, and not more than the price that was shown. */
export interface StartTicket {
  readonly requestId: string
  readonly maxAcceptedCost: number
}

export interface PaidGame<Home, Choice, Game extends { readonly id: string }> {
  readonly title: string
  load(): Promise<Home>
  readCost(home: Home): number
  /** Returns the id of an unfinished game, which can be continued for free. */
  findOpenId(home: Home): string | undefined
  /** Returns the ids of all games that the lobby contains, including finished ones. */
  listIds(home: Home): readonly string[]
  /** Returns a message if the user has too few friends for this game. */
  findLack?(home: Home): string | undefined
  /** Lets the user choose friends and accept the price. Returns undefined if the user cancels. */
  choose(home: Home, cost: number): Promise<Choice | undefined>
  /** Returns the same text for the same choice. */
  keyOf(choice: Choice): string
  start(choice: Choice, ticket: StartTicket): Promise<Game>
  /** Opens the game's page, and resolves when it is closed. `started` is only set for a new game. */
  show(id: string, started?: Game): Promise<unknown>
  /** Shows a message in the game's style. */
  say(text: string): void
}

export interface PaidLobby<Home> extends GameLobby<Home> {
  /** A game is being created, so the main button is busy. This may have begun before the page was opened. */
  readonly isStarting: Watchable<boolean>
  /** For the main button. Continues the open game, or lets the user choose and pay for a new one. */
  startOrContinue(): Promise<void>
  openGame(id: string): Promise<void>
}

/** Every start of a paid game must be sent through this outbox, with the game's title as `place`. */
export const gameStarts = outboxFor('game', { endsWithRefusal: true })

/** The lobby of a game whose start costs energy. */
export function createPaidLobby<Home, Choice, Game extends { readonly id: string }>(
  page: Pick<Page, 'alive' | 'onClose'>,
  game: PaidGame<Home, Choice, Game>,
): PaidLobby<Home> {
  const lobby = createGameLobby(page, game.load)
  const { home } = lobby
  /** True from the request until the user has come back and the lobby was reloaded. */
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
   * Returns the lobby for a new start, or undefined if there can't be one now. If the answer to an earlier start got
   * lost, its game may exist, and another one would cost energy again. If the last load has failed, the lobby may not
   * contain an open game. In both cases the lobby is loaded first.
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
    // the earlier start has arrived: its game is now in the lobby, where it has its own button
    return isNew && !game.findOpenId(value) ? undefined : value
  }

  async function begin(choice: Choice, cost: number, known: readonly string[]) {
    let started = await send(choice, cost)
    // this is the late answer to an earlier start, whose game the lobby already contains
    if (known.includes(started.id)) started = await send(choice, cost)
    const { id } = started
    if (page.alive) await lobby.visit(() => game.show(id, started))
    else
      showInAppBanner({ title: game.title, message: '新的一局已经开好，点这里进入', onTap: () => void game.show(id) })
  }

  /** Also tells users who have left the lobby. */
  const say = (text: string) =>
    page.alive ? game.say(text) : showInAppBanner({ title: game.title, message: text, icon: 'error_outline' })

  // a start from an earlier visit is complete, so there may be a new game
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
        // the game may have been created although the request failed
        if (page.alive) await home.refresh()
      } finally {
        isBusy.set(false)
      }
    },
  }
}
