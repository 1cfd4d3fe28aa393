import { derivedHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { type FollowedState, followRecord } from '@/shared/followRecord'
import { showGameNotice, tellFailure } from '@/ui/feedback'
import {
  askInGame,
  createEndNotice,
  createGameMoves,
  createSteppedPlay,
  type GameSoundPlayer,
  onEachAnswer,
} from '../games'
import * as api from './api'
import { planTelling } from './davinciCourse'
import {
  canUserGuess,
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
import { type Stage, tellMoves } from './turnScript'

export interface DavinciInputs {
  readonly matchId: string
  /** True for a new match, whose deal is shown first. */
  readonly playOpening: boolean
  readonly sounds: GameSoundPlayer
  /** Gets a holder, because the agent's last message may still be on its way. */
  showResult(match: Watchable<FollowedState<DavinciMatch>>): void
}

interface Choice {
  /** One of the agent's hidden tiles. */
  readonly tileId: string | undefined
  readonly number: number
}

/** Whether the user's move is in the match, after its answer got lost. The agent may have moved or spoken since. */
const hasUserMoved = (now: DavinciMatch, before: DavinciMatch, type: string): boolean =>
  movesAfter(now, lastActionNo(before)).some((move) => move.actorType === 'USER' && move.actionType === type)

/**
 * A match while it is being played. The service deals, plays for the agent and decides who has won. The page shows the
 * moves one after the other.
 */
export function createDavinciPlay(
  page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>,
  { matchId, playOpening, sounds, showResult }: DavinciInputs,
) {
  const stage = createSteppedPlay<Stage>(page)
  const speech = createSpeech(page)
  const choice = stateHolder<Choice>({ tileId: undefined, number: 0 })
  const match = followRecord<DavinciMatch>(page, {
    load: () => api.fetchDavinciMatch(matchId),
    nextLook(now) {
      if (stage.state.get()) return undefined
      if (hasPendingAction(now)) return 1500
      return isActive(now) ? 8000 : undefined
    },
    isOlder: (answer, shown) => lastActionNo(answer) < lastActionNo(shown),
  })
  const { readGame, move } = createGameMoves(match, {
    stampOf: (now) => String(lastActionNo(now)),
    tellProblem: (error, fallback) => tellFailure(error, fallback, (text) => showGameNotice(text, 'error')),
  })

  stage.state.watch((step) => {
    if (step?.sound) sounds.play(`audio/licensed/game_sfx_${step.sound[0]}.ogg`, step.sound[1])
    if (step?.touch && page.isCurrent()) haptic(step.touch)
  })

  /** All moves have been shown, so the page now shows the match as it is. */
  function rest() {
    const { value } = match.state.get()
    if (!value) return
    speech.hear(value)
    match.planLook()
    end.consider()
  }

  onEachAnswer(match.state, (now, before) => {
    const { tileId } = choice.get()
    const isHidden = now.agentHand.some(({ id, isRevealed }) => id === tileId && !isRevealed)
    if (tileId && !isHidden) choice.patch({ tileId: undefined })
    // if moves are being shown, those of this answer follow them
    if (stage.state.get()) return
    const telling = planTelling(now, before, playOpening)
    if (!telling) return rest()
    if (telling.board.phase === 'AGENT_TURN') speech.hush()
    const readMatch = () => match.state.get().value ?? now
    stage.play(tellMoves(telling, readMatch), rest)
  })

  const end = createEndNotice(page, {
    isTime() {
      const { value } = match.state.get()
      // the agent's last message comes first
      return value !== undefined && !isActive(value) && !stage.state.get() && !isClosingLinePending(value)
    },
    tell: () => showResult(match.state),
  })

  /** Returns undefined while moves are being shown. */
  const readMatch = (isTime: (match: DavinciMatch) => boolean) => readGame((now) => !stage.state.get() && isTime(now))

  void match.refresh()
  return {
    state: match.state,
    reload: match.refresh,
    stage: stage.state,
    /** The button "我看清了" after the deal. */
    begin() {
      if (!stage.state.get()?.isForUser) return
      haptic('selection')
      stage.next()
    },
    line: speech.line,
    choice,
    /** The button "查看结算". */
    showResult() {
      end.skip()
      showResult(match.state)
    },
    isResting: derivedHolder(() => !stage.state.get() && !match.state.get().busy, [stage.state, match.state]),

    pickTile(tileId: string) {
      haptic('selection')
      choice.patch({ tileId })
    },
    pickNumber: (number: number) => choice.patch({ number }),

    async guess() {
      const before = await readMatch(canUserGuess)
      if (!before) return
      const { tileId, number } = choice.get()
      if (!tileId) return showGameNotice('先点选对方的一张暗牌', 'warning')
      haptic('selection')
      await move(before, {
        name: 'guess',
        detail: `${tileId} ${number}`,
        failure: '猜牌失败，请重试',
        send: (id) => api.guessDavinciTile(before.id, tileId, number, id),
        isDone: (now) => hasUserMoved(now, before, 'GUESS'),
      })
    },

    async stand() {
      const before = await readMatch(isUserDeciding)
      if (!before) return
      await move(before, {
        name: 'stand',
        failure: '停手失败，请重试',
        send: (id) => api.standDavinciMatch(before.id, id),
        isDone: (now) => hasUserMoved(now, before, 'STAND'),
      })
    },

    async resign() {
      const isSure =
        (await readMatch(isActive)) &&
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
      // new moves may have arrived during the question, and the user can resign even while they are shown
      const before = isSure && match.state.get().value
      if (!before || !isActive(before)) return
      await move(before, {
        name: 'resign',
        failure: '结束对局失败',
        send: (id) => api.resignDavinciMatch(before.id, id),
        isDone: ({ status }) => status === 'USER_RESIGNED',
      })
    },
  }
}

export type DavinciPlay = ReturnType<typeof createDavinciPlay>
