import { derivedHolder, stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { followRecord } from '@/shared/followRecord'
import { withReturned } from '@/shared/talk/returnedWords'
import { typedLines } from '@/shared/talk/typedLines'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { tellFailure } from '@/ui/feedback'
import {
  createEndNotice,
  createGameMoves,
  createSteppedPlay,
  dropSent,
  type GameSoundPlayer,
  onEachAnswer,
  type Step,
} from '../games'
import * as api from './api'
import { say } from './soupLook'
import { hasPendingTurn, isSessionActive, type TurtleSoupSession, type TurtleSoupTurn } from './turtleSoup'

/** In code points, as the service counts them. */
export const LONGEST_QUESTION = 120
const LOOK_EVERY = 2000

interface TurtleSoupInputs {
  readonly sessionId: string
  /** True for a new game, whose story is typed out first. */
  readonly playIntro: boolean
  readonly sounds: GameSoundPlayer
  showResult(session: TurtleSoupSession): void
}

interface IntroStep extends Step {
  /** The part of the story that is already visible. */
  readonly text: string
}

/** The key in `unsavedTexts` for an explanation that couldn't be sent. The next opening of the sheet restores it. */
export const truthPlace = (sessionId: string) => `turtle soup ${sessionId} truth`

const drafts = typedLines('turtle soup')

/** Types out a story within about three seconds, no matter how long it is. */
function* tellStory(story: string): Generator<IntroStep> {
  const letters = Array.from(story)
  const step = Math.max(Math.ceil(letters.length / 120), 1)
  for (let shown = 0; shown < letters.length; shown += step) yield { text: letters.slice(0, shown).join(''), lasts: 24 }
}

/** Returns what has changed since the last answer. */
function findNews(now: TurtleSoupSession, before: TurtleSoupSession): 'end' | 'hint' | 'turn' | undefined {
  if (isSessionActive(before) && !isSessionActive(now)) return 'end'
  if (now.hintCount > before.hintCount) return 'hint'
  return now.turns.length > before.turns.length ? 'turn' : undefined
}

/**
 * A game while it is being played. The service answers the questions, judges the user's explanation and counts both.
 */
export function createTurtleSoupGame(
  page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>,
  { sessionId, playIntro, sounds, showResult }: TurtleSoupInputs,
) {
  const question = drafts.of(sessionId)
  /** The question that is being sent. It is shown as a turn until the service has it. */
  const asked = stateHolder<TurtleSoupTurn | undefined>(undefined)
  const intro = createSteppedPlay<IntroStep>(page)
  const game = followRecord<TurtleSoupSession>(page, {
    load: () => api.fetchTurtleSoup(sessionId),
    nextLook: (now) => (hasPendingTurn(now) ? LOOK_EVERY : undefined),
  })
  const { readGame, move } = createGameMoves(game, {
    stampOf: ({ status, turns }) => `${status} ${turns.length}`,
    tellProblem: (error, fallback) => tellFailure(error, `${fallback}，请稍后重试`, say),
  })
  /** The game has ended while the page was open. */
  let hasEnded = false

  function tellResult() {
    const { value } = game.state.get()
    if (value) showResult(value)
  }
  const end = createEndNotice(page, { isTime: () => hasEnded, tell: tellResult })
  const playSound = (name: string, volume: number) => sounds.play(`audio/licensed/game_sfx_${name}.ogg`, volume)
  const feel = (kind: 'medium' | 'heavy') => page.isCurrent() && haptic(kind)

  function begin(now: TurtleSoupSession) {
    if (!playIntro || !isSessionActive(now) || now.turns.length > 0) return
    playSound('card_slide', 0.42)
    intro.play(tellStory(now.surfaceText))
  }
  function tell(news: ReturnType<typeof findNews>) {
    if (news === 'turn') playSound('notice', 0.48)
    if (news === 'hint') {
      feel('medium')
      playSound('card_reveal', 0.58)
    }
    if (news === 'end') {
      hasEnded = true
      question.set('')
      feel('heavy')
      playSound('result', 0.72)
      end.consider()
    }
  }

  onEachAnswer(game.state, (now, before) => {
    asked.set(undefined)
    const news = now.turns.slice(before?.turns.length).map(({ userContent }) => userContent)
    dropSent(news, question, [truthPlace(sessionId)])
    if (before) tell(findNews(now, before))
    else begin(now)
  })

  /** Whether another action is running. The user is told, so that no tap seems to be ignored. */
  function isBusy(): boolean {
    const { busy } = game.state.get()
    if (busy) say('上一步还没有完成，请稍候')
    return busy !== undefined
  }

  void game.refresh()
  return {
    state: game.state,
    reload: game.refresh,
    question,
    asked,
    /** Includes the question that is being sent. */
    questionCount: derivedHolder(
      () => (game.state.get().value?.questionCount ?? 0) + (asked.get() ? 1 : 0),
      [game.state, asked],
    ),
    intro: intro.state,
    isIntroDone: derivedHolder(() => !intro.state.get(), [intro.state]),
    /** The button "查看结算". */
    showResult() {
      end.skip()
      tellResult()
    },
    /** The service is processing an action of the user that isn't a question. */
    isJudging: derivedHolder(() => game.state.get().busy !== undefined && !asked.get(), [game.state, asked]),

    async ask() {
      const before = await readGame(isSessionActive)
      if (!before || hasPendingTurn(before)) return
      const text = question.get().trim()
      if (intro.state.get()) return say('先听完汤面')
      if (before.questionCount >= before.maxQuestions) return say('本局提问次数已用完，请提交真相')
      if (!text) return say('写下一个可以用“是”或“不是”回答的问题')
      if (Array.from(text).length > LONGEST_QUESTION) return say(`每次提问最多 ${LONGEST_QUESTION} 字`)
      const turn = { id: 'local-question', turnType: 'QUESTION', userContent: text, status: 'PROCESSING' }
      asked.set({ ...turn, verdict: undefined, agentContent: undefined })
      question.set('')
      let hasArrived = false
      await move(before, {
        name: 'ask',
        detail: text,
        failure: '问题提交失败',
        send: (id) => api.askQuestion(before.id, text, id),
        onArrival() {
          hasArrived = true
        },
      })
      asked.set(undefined)
      // the user may have typed the next question meanwhile
      if (!hasArrived) question.set((typed) => withReturned(typed, text))
    },

    async takeHint() {
      const before = await readGame(isSessionActive)
      if (!before) return
      if (before.hintCount >= before.maxHints) return say('本局的提示已经全部用完')
      await move(before, { name: 'hint', failure: '提示获取失败', send: (id) => api.requestHint(before.id, id) })
    },

    /** `write` lets the user write the explanation. */
    async solve(write: (session: TurtleSoupSession) => Promise<string | undefined>) {
      const open = await readGame(isSessionActive)
      if (!open) return
      if (open.solutionCount >= open.maxSolutions) return say('本局猜测次数已经用完')
      const text = (await write(open))?.trim()
      if (!text || isBusy()) return
      const before = await readGame(isSessionActive)
      if (!before) return
      await move(before, {
        name: 'solve',
        detail: text,
        failure: '真相提交失败',
        send: (id) => api.submitSolution(before.id, text, id),
        onArrival: () => unsavedTexts.drop(truthPlace(sessionId)),
      })
    },

    async giveUp() {
      const before = !isBusy() && (await readGame(isSessionActive))
      if (before)
        await move(before, { name: 'abandon', failure: '结束汤局失败', send: () => api.abandonTurtleSoup(before.id) })
    },
  }
}

export type TurtleSoupGame = ReturnType<typeof createTurtleSoupGame>
