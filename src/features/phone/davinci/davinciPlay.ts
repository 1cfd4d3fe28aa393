/*
 * Follows one match on the service, tells its new moves step by step and sends the user's
 * commands. The watcher compares each new record with the one before and starts a telling on the
 * stage. While that runs, further records only replace `shown`, and the script fetches their moves
 * through `takeMove`. Once the stage is empty, `rest` brings speech, the next look and the end
 * notice up to date. Guessing and standing wait for that rest; resigning needs it only for its
 * question.
 */
import { derivedHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { type FollowedState, followRecord } from '@/shared/followRecord'
import { createRepeatable } from '@/shared/outbox'
import { showGameNotice, tellFailure } from '@/ui/feedback'
import { askInGame, createEndNotice, createSteppedPlay, type GameSoundPlayer } from '../games'
import * as api from './api'
import {
  canUserGuess,
  type DavinciAction,
  type DavinciMatch,
  hasPendingAction,
  isActive,
  isClosingLinePending,
  isUserDeciding,
  lastActionNo,
  movesAfter,
} from './davinciMatch'
import { createSpeech } from './davinciSpeech'
import { RED } from './stageCards'
import { rollBack } from './stagedBoard'
import { type Stage, tellMoves } from './turnScript'

export interface DavinciInputs {
  readonly matchId: string
  /** The deal is shown first: it is a new match. */
  readonly playOpening: boolean
  readonly sounds: GameSoundPlayer
  /** The agent's last word may still come. */
  showResult(match: Watchable<FollowedState<DavinciMatch>>): void
}

interface Choice {
  /** One of the agent's hidden tiles. */
  readonly tileId: string | undefined
  /**
   * Kept when the tile is dropped, so the user can aim the same number at another tile.
   */
  readonly number: number
}

/** Who began, in a match that nobody has seen yet. */
function findOpener(match: DavinciMatch): 'USER' | 'AGENT' | undefined {
  // Counts from action 0, so these are all the moves of the match so far.
  const moves = movesAfter(match, 0)
  // a reload brings the page back as it was opened, maybe in the middle of the match: that isn't told all over again
  const hasUserPlayed = moves.some(({ actorType, actionType }) => actorType === 'USER' && actionType !== 'DRAW')
  if (hasUserPlayed || !match.actions.some(({ actionType }) => actionType === 'START')) return undefined
  // The user has done no more than draw at this point, so any move of the agent means that it went
  // first.
  if (moves.some(({ actorType }) => actorType === 'AGENT')) return 'AGENT'
  // With draws alone, the user is the opener only if the match still runs and the first draw names
  // a tile. Otherwise nothing is told as an opening.
  const isNew = isActive(match) && moves.every(({ actionType }) => actionType === 'DRAW')
  return isNew && moves[0]?.tileId ? 'USER' : undefined
}

const hasGuessed = (now: DavinciMatch, before: DavinciMatch) => findUserMove(now, before, 'GUESS') !== undefined

/**
 * Looks only at moves newer than `before`, so a guess or stand from an earlier turn can't pass for
 * the command that was just sent.
 */
const findUserMove = (now: DavinciMatch, before: DavinciMatch, type: string): DavinciAction | undefined =>
  movesAfter(now, lastActionNo(before)).findLast((move) => move.actorType === 'USER' && move.actionType === type)

/** A match while it is being played. The service deals, plays for the agent and decides; here its moves are told. */
export function createDavinciPlay(
  page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>,
  { matchId, playOpening, sounds, showResult }: DavinciInputs,
) {
  const stage = createSteppedPlay<Stage>(page)
  const speech = createSpeech(page)
  const choice = stateHolder<Choice>({ tileId: undefined, number: 0 })
  const requests = createRepeatable<DavinciMatch>()
  const match = followRecord<DavinciMatch>(page, {
    load: () => api.fetchDavinciMatch(matchId),
    // No look is due while moves are told; `rest` calls `planLook` when that is over. A pending
    // action gets the short wait, a match that merely goes on the long one, and a finished match
    // none.
    nextLook(now) {
      if (stage.state.get()) return undefined
      if (hasPendingAction(now)) return 1500
      return isActive(now) ? 8000 : undefined
    },
    // An answer with the same last action isn't older, so a record that changed without a new move
    // isn't held back by this test.
    isOlder: (answer, shown) => lastActionNo(answer) < lastActionNo(shown),
  })
  let shown: DavinciMatch | undefined
  /** Up to here the moves have been told. */
  let told = 0

  // Marks the move as told when it is handed out, not when its cards are over, so no move comes
  // twice. With `told` at 4 and moves 5 and 6 left, three calls give 5, 6 and `undefined`. Since
  // `shown` is read anew each time, a move 7 that arrives meanwhile follows in the same telling.
  function takeMove(): DavinciAction | undefined {
    const move = shown && movesAfter(shown, told)[0]
    if (move) told = move.actionNo
    return move
  }

  /** Nothing is told any more: the page shows the match as it is. */
  function rest() {
    if (!shown) return
    speech.hear(shown)
    match.planLook()
    end.consider()
  }

  function tell(from: DavinciMatch, readMatch: () => DavinciMatch, opener?: 'USER' | 'AGENT') {
    const playSound = (name: string, volume: number) => sounds.play(`audio/licensed/game_sfx_${name}.ogg`, volume)
    // Vibrates only while this page is the current one; the sounds have no such condition here.
    const feel = (kind: Parameters<typeof haptic>[0]) => page.isCurrent() && haptic(kind)
    stage.play(tellMoves({ readMatch, takeMove, playSound, feel }, from, opener), rest)
  }

  match.state.watch(({ value }) => {
    // The state also holds `busy`, so it can change while the record stays the same. Such a change
    // must not start a telling.
    if (!value || value === shown) return
    const before = shown
    shown = value
    // A chosen tile that has been revealed or is gone from the agent's hand can't be guessed any
    // more, so the choice is cleared before anything else happens.
    const { tileId } = choice.get()
    if (tileId && !value.agentHand.some(({ id, isRevealed }) => id === tileId && !isRevealed))
      choice.patch({ tileId: undefined })
    // what is being told goes on into the newer answer
    if (stage.state.get()) return
    // Gives the script the newest record at each call. It hides the outer `readMatch`, which would
    // answer `undefined` during a telling.
    const readMatch = () => shown ?? value
    const opener = !before && playOpening ? findOpener(value) : undefined
    // `told` is still 0 here, so the script begins with the first move, on a board that is rolled
    // back to match.
    if (opener) return tell(rollBack(value), readMatch, opener)
    // A match that is opened without its opening counts as told up to now: at last action 12, the
    // telling starts with 13.
    if (!before) told = lastActionNo(value)
    const moves = movesAfter(value, told)
    if (!before || moves.length === 0) return rest()
    const isAgentActing = moves.some(({ actorType }) => actorType === 'AGENT')
    if (isAgentActing) speech.hush()
    // The board before the agent's moves may still show the user's turn, so phase and turn are
    // replaced for as long as these moves are told.
    tell(isAgentActing ? { ...before, phase: 'AGENT_TURN', currentTurn: 'AGENT' } : before, readMatch)
  })

  const end = createEndNotice(page, {
    // the agent has said its last word
    isTime: () => shown !== undefined && !isActive(shown) && !stage.state.get() && !isClosingLinePending(shown),
    tell: () => showResult(match.state),
  })

  /** Nothing while moves are told, a command runs, or it isn't the time for it. */
  function readMatch(isTime: (match: DavinciMatch) => boolean): DavinciMatch | undefined {
    const { value, busy } = match.state.get()
    return value && !busy && !stage.state.get() && isTime(value) ? value : undefined
  }

  async function act(
    before: DavinciMatch,
    what: string,
    fallback: string,
    send: (requestId: string) => Promise<DavinciMatch>,
    isDone: (now: DavinciMatch) => boolean,
  ) {
    // Trying the same command again on an unchanged record gives the same key, such as
    // `m7,12,stand` for match m7 at action 12. A newer action or another guess gives a new key.
    const key = [before.id, lastActionNo(before), what].join()
    try {
      // The `await` is needed: without it a rejected command would leave this function past the
      // `catch`, and the user would see no notice.
      return await match.command(what, () => requests.run(key, send), isDone)
    } catch (error) {
      tellFailure(error, fallback, (text) => showGameNotice(text, 'error'))
      return undefined
    }
  }

  // Comes after the watcher and `end` are set up, because an arriving record runs the watcher,
  // which may reach `end` through `rest`.
  void match.refresh()
  return {
    state: match.state,
    reload: match.refresh,
    stage: stage.state,
    /** "我看清了": after the deal. */
    begin: () => stage.state.get()?.isForUser && stage.next(),
    line: speech.line,
    choice,
    /** "查看结算" */
    showResult() {
      end.skip()
      // This is the function from the inputs, not the method around it, whose name isn't a
      // variable in its own body.
      showResult(match.state)
    },
    isResting: derivedHolder(() => !stage.state.get() && !match.state.get().busy, [stage.state, match.state]),

    pickTile(tileId: string) {
      haptic('selection')
      choice.patch({ tileId })
    },
    pickNumber: (number: number) => choice.patch({ number }),

    async guess() {
      const before = readMatch(canUserGuess)
      if (!before) return
      // Read once before sending, so a tap on another tile during the request changes neither the
      // command nor its key.
      const { tileId, number } = choice.get()
      if (!tileId) return showGameNotice('先点选对方的一张暗牌', 'warning')
      haptic('selection')
      await act(
        before,
        `guess ${tileId} ${number}`,
        '猜牌失败，请重试',
        (id) => api.guessDavinciTile(before.id, tileId, number, id),
        (now) => hasGuessed(now, before),
      )
    },

    async stand() {
      const before = readMatch(isUserDeciding)
      if (!before) return
      await act(
        before,
        'stand',
        '停手失败，请重试',
        (id) => api.standDavinciMatch(before.id, id),
        (now) => findUserMove(now, before, 'STAND') !== undefined,
      )
    },

    async resign() {
      const isSure =
        readMatch(isActive) &&
        (await askInGame({
          accent: RED,
          icon: 'flag',
          title: '结束当前密局？',
          text: '结束后本局会保留，但不能继续猜牌。',
          cancelLabel: '继续对局',
          confirmLabel: '确认结束',
          isDangerous: true,
          barrier: 0.85,
        }))
      // also while moves are told that arrived meanwhile
      const before = isSure && match.state.get().value
      // The match may have ended while the question was open, so the record is read and checked
      // again.
      if (!before || !isActive(before)) return
      await act(
        before,
        'resign',
        '结束对局失败',
        (id) => api.resignDavinciMatch(before.id, id),
        (now) => now.status === 'USER_RESIGNED',
      )
    },
  }
}

export type DavinciPlay = ReturnType<typeof createDavinciPlay>
