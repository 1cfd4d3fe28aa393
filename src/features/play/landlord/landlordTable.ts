import { derivedHolder, stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { followRecord } from '@/shared/followRecord'
import { setSurely } from '@/shared/outbox'
import { showGameNotice, tellFailure } from '@/ui/feedback'
import { createGameMoves, createSteppedPlay, gameStarts, onEachAnswer, type Step } from '../games'
import * as api from './api'
import { type DdzSounds, soundOf } from './ddzSounds'
import { TITLE } from './landlordLobby'
import { isBidding, isMyTurn, type LandlordMatch, lastActionNo, USER } from './landlordMatch'

/** How long an opponent seems to think before each move, in milliseconds. */
const THINKING = 850

interface Thinking extends Step {
  /** The number of the last move that has been shown. */
  readonly shownNo: number
}

/** Shown at the top, because a user whose cards were refused selects others at the bottom. */
const tellAtTable = (text: string) => showGameNotice(text, 'warning')

const hasMoved = (now: LandlordMatch, before: LandlordMatch | undefined) =>
  now.id !== before?.id || lastActionNo(now) > lastActionNo(before)

/** A match while it is being played. The service deals, plays for both opponents and checks the rules. */
export function createLandlordTable(page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>, sounds: DdzSounds) {
  const chosen = stateHolder<ReadonlySet<number>>(new Set())
  const replay = createSteppedPlay<Thinking>(page)
  const game = followRecord<LandlordMatch>(page, {
    load: api.fetchLandlordMatch,
    nextLook: () => undefined,
    // moves have no request id, so a refused one may be the repeat of a move that has arrived
    isDoubtful: () => true,
  })
  let shownNo = 0

  /** Shows the moves one after the other. The user's own moves appear at once. */
  function* showMoves(readMatch: () => LandlordMatch): Generator<Thinking> {
    const next = () => readMatch().actions.find(({ actionNo }) => actionNo > shownNo)
    for (let action = next(); action; action = next()) {
      if (action.seat !== USER) {
        yield { shownNo, lasts: THINKING }
        if (page.isCurrent()) haptic('selection')
      }
      shownNo = action.actionNo
      if (action.actionType === 'REDEAL') showGameNotice('三家都不叫地主，重新发牌')
      const sound = soundOf(action, readMatch())
      if (sound) sounds.play(...sound)
    }
  }

  onEachAnswer(game.state, (now, before) => {
    if (hasMoved(now, before)) chosen.set(new Set())
    if (now.id !== before?.id) {
      // the user hasn't followed this match so far, so the table shows it as it is
      replay.stop()
      shownNo = lastActionNo(now)
      if (isBidding(now)) sounds.play('card-shuffle', 0.8)
    } else if (!replay.state.get()) replay.play(showMoves(() => game.state.get().value ?? now))
  })

  const canAct = derivedHolder(() => {
    const { value, busy } = game.state.get()
    return value !== undefined && !busy && !replay.state.get() && isMyTurn(value)
  }, [game.state, replay.state])

  const { readGame, move } = createGameMoves(game, {
    stampOf: (match) => `${match.id} ${lastActionNo(match)}`,
    tellProblem(error, fallback) {
      if (!tellEnergyShortage(error, page)) tellFailure(error, fallback, tellAtTable)
    },
  })
  async function act(name: string, failure: string, send: (match: LandlordMatch) => Promise<LandlordMatch>) {
    const before = await readGame(() => !replay.state.get())
    if (before) await move(before, { name, failure, send: () => send(before) })
  }

  void game.refresh()
  return {
    state: game.state,
    reload: game.refresh,
    chosen,
    /** The number of the last move that has been shown. Undefined if all have been shown. */
    shownNo: derivedHolder(() => replay.state.get()?.shownNo, [replay.state]),
    canAct,

    toggle(card: number) {
      haptic('selection')
      const cards = new Set(chosen.get())
      if (!cards.delete(card)) cards.add(card)
      chosen.set(cards)
    },

    async bid(accept: boolean) {
      haptic('selection')
      if (canAct.get()) await act('bid', '叫地主失败', ({ id }) => api.bidLandlord(id, accept))
    },
    async pass() {
      haptic('selection')
      if (canAct.get()) await act('pass', '出牌失败', ({ id }) => api.playLandlordCards(id, []))
    },
    async play() {
      haptic('medium')
      const cards = [...chosen.get()].sort((one, other) => one - other)
      if (canAct.get() && cards.length > 0) await act('play', '出牌失败', ({ id }) => api.playLandlordCards(id, cards))
    },

    /** Costs energy, so the user must have accepted the price. */
    rematch: () =>
      act('rematch', '再来一局失败', (match) =>
        gameStarts.send({ place: TITLE, key: `again ${match.id}` }, ({ id: requestId }) =>
          setSurely(() => api.rematchLandlord({ requestId, maxAcceptedCost: match.sessionCost })),
        ),
      ),
  }
}

export type LandlordTable = ReturnType<typeof createLandlordTable>
