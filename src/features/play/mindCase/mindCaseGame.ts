import { derivedHolder, stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { followRecord } from '@/shared/followRecord'
import { changeSurely } from '@/shared/outbox'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { tellFailure } from '@/ui/feedback'
import { graphemes } from '@/ui/text/graphemes'
import {
  createEndNotice,
  createGameMoves,
  createSteppedPlay,
  dropSent,
  type GameMove,
  type GameSoundPlayer,
  onEachAnswer,
  type Step,
} from '../games'
import * as api from './api'
import { say } from './caseLook'
import { LONGEST_STATEMENT, questionPlace, statementDrafts } from './caseWords'
import { isCaseOver, type MindCaseSession } from './mindCase'
import { advance, type Deed, findNextDeed, isEndToTell, isSilent, type News, START } from './mindCaseCourse'

/** The pause between two statements, and between two loads while the service is writing one. In milliseconds. */
const PAUSE = 900

interface MindCaseInputs {
  readonly sessionId: string
  readonly sounds: GameSoundPlayer
  /** `byVote` is true if the user has just voted and sees the votes one by one. Resolves when the result is closed. */
  showEnd(session: MindCaseSession, byVote: boolean): Promise<unknown>
}

/**
 * A game while it is being played. The service plays for the agents and judges the votes. The agents speak one after
 * the other.
 */
export function createMindCaseGame(
  page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>,
  { sessionId, sounds, showEnd }: MindCaseInputs,
) {
  const course = stateHolder(START)
  const statement = statementDrafts.of(sessionId)
  const pause = createSteppedPlay<Step>(page)
  const game = followRecord<MindCaseSession>(page, {
    load: () =>
      api.fetchMindCase(sessionId).catch((error) => {
        learn({ what: 'interrupted' })
        throw error
      }),
    // `planNext` decides when to load the game again
    nextLook: () => undefined,
    isOlder: (answer, shown) => answer.actions.length < shown.actions.length,
  })
  const { readGame, move } = createGameMoves(game, {
    stampOf: ({ phase, actions }) => `${phase} ${actions.length}`,
    tellProblem: (error, fallback) => tellFailure(error, fallback, say),
  })

  const deeds: Readonly<Record<Deed, () => void>> = {
    soundStatement: () => sounds.play('audio/licensed/game_sfx_notice.ogg', 0.48),
    soundEnd: () => sounds.play('audio/licensed/game_sfx_result.ogg', 0.74),
    tellEnd: () => end.consider(),
    dropStatement: () => statement.set(''),
    askToGoOn: () => say('现场暂时没有推进，点一下继续陈述'),
  }
  function learn(news: News) {
    const [now, ...toDo] = advance(course.get(), news)
    course.set(now)
    for (const deed of toDo) deeds[deed]()
  }

  const end = createEndNotice(page, {
    isTime: () => isEndToTell(course.get()),
    tell() {
      const { session, votes } = course.get()
      if (!session) return
      if (votes === 'turning') {
        haptic('heavy')
        sounds.play('audio/licensed/game_sfx_card_reveal.ogg', 0.62)
      }
      void showEnd(session, votes === 'turning').finally(() => learn({ what: 'turned' }))
    },
    delay: 320,
  })

  onEachAnswer(game.state, (now, before) => {
    const news = now.actions.slice(before?.actions.length).map(({ content }) => content)
    dropSent(news, statement, [questionPlace(sessionId, false), questionPlace(sessionId, true)])
    learn({ what: 'loaded', session: now })
  })

  /** The agents speak without the user's help, with a pause in between. */
  function planNext() {
    const { busy, loading } = game.state.get()
    if (busy || loading || !findNextDeed(course.get())) pause.stop()
    else if (!pause.state.get()) pause.play([{ lasts: PAUSE }], () => void goOn())
  }
  game.state.watch(planNext)
  course.watch(planNext)

  async function goOn() {
    const { session: before } = course.get()
    const deed = findNextDeed(course.get())
    if (deed === 'look') return game.refresh()
    if (!before || !deed) return
    const now = await move(before, {
      name: 'next',
      failure: '这一段记忆暂时没有接上',
      send: (id) => api.requestNextStatement(before.id, id),
    })
    if (now && page.isCurrent()) haptic('light')
    learn(now ? { what: 'heard', before } : { what: 'interrupted' })
  }

  /** Does nothing while another move is running. */
  async function act(one: GameMove<MindCaseSession>) {
    const before = await readGame((now) => !isCaseOver(now))
    if (before && (await move(before, one))) haptic('selection')
  }

  void game.refresh()
  return {
    state: game.state,
    reload: game.refresh,
    statement,
    isSilent: derivedHolder(() => isSilent(course.get()), [course]),
    /** The votes are being sent, or shown one by one. The page must not show them yet. */
    isSealing: derivedHolder(() => course.get().votes !== 'open', [course]),
    /** The service is processing an action of the user. */
    isBusy: derivedHolder(() => {
      const { busy } = game.state.get()
      return course.get().isLeaving || (busy !== undefined && busy !== 'next')
    }, [game.state, course]),
    /** The button "查看完整真相". Never shows the votes one by one. */
    showTruth() {
      end.skip()
      const { session } = course.get()
      if (session) void showEnd(session, false)
    },

    /** The button "继续陈述", which appears when the agents have stopped speaking. */
    continueStatements() {
      if (game.state.get().busy) return
      learn({ what: 'continued' })
      pause.next()
    },

    sealMemory: () =>
      act({ name: 'acknowledge', failure: '记忆确认失败', send: (id) => api.acknowledgeMemory(sessionId, id) }),

    async submitStatement() {
      const typed = statement.get()
      const text = typed.trim()
      if (!text) return say('先说出你最确信的一个细节')
      if (graphemes(text).length > LONGEST_STATEMENT) return say(`回忆陈述最多${LONGEST_STATEMENT}字`)
      await act({
        name: 'statement',
        detail: text,
        failure: '回忆陈述提交失败',
        send: (id) => api.sendStatement(sessionId, text, id),
        // keep the text if it was changed meanwhile
        onArrival: () => statement.set((now) => (now === typed ? '' : now)),
      })
    },

    /** Asks another player a question, in public or in secret. */
    ask(targetId: string, text: string, isSecret: boolean) {
      const send = isSecret ? api.sendWhisper : api.sendQuestion
      return act({
        name: 'ask',
        detail: `${targetId} ${text}`,
        failure: isSecret ? '秘密交谈失败' : '公开质询失败',
        send: (id) => send(sessionId, targetId, text, id),
        onArrival: () => unsavedTexts.drop(questionPlace(sessionId, isSecret)),
      })
    },

    hearEcho: (targetId: string) =>
      act({
        name: 'echo',
        detail: targetId,
        failure: '记忆回声使用失败',
        send: (id) => api.hearMemoryEcho(sessionId, targetId, id),
      }),

    async vote(targetId: string) {
      learn({ what: 'voting' })
      await act({
        name: 'vote',
        detail: targetId,
        failure: '最终投票失败',
        send: (id) => api.sendVote(sessionId, targetId, id),
      })
      learn({ what: 'voted' })
    },

    /** The user leaves the page even if this fails. */
    async abandon() {
      learn({ what: 'leaving' })
      await changeSurely(
        () => api.abandonMindCase(sessionId),
        async () => {
          const now = await api.fetchMindCase(sessionId)
          return isCaseOver(now) && now
        },
      ).catch((error) => tellFailure(error, '结束zod失败', say))
    },
  }
}

export type MindCaseGame = ReturnType<typeof createMindCaseGame>
