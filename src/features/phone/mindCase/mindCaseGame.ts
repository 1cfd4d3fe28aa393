import { derivedHolder, stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { followRecord } from '@/shared/followRecord'
import { changeSurely, createRepeatable } from '@/shared/outbox'
import { typedLines } from '@/shared/talk/typedLines'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showToast, tellFailure } from '@/ui/feedback'
import { graphemes } from '@/ui/text/graphemes'
import { createEndNotice, createSteppedPlay, type GameSoundPlayer, type Step } from '../games'
import * as api from './api'
import { areAgentsSpeaking, countStatements, isCaseOver, type MindCaseAction, type MindCaseSession } from './mindCase'

/** In characters as people see them. */
export const LONGEST_STATEMENT = 160
/** Between two agents' statements, and between two looks while the service writes one. */
const PAUSE = 900
/** So many answers in a row that bring nothing new, and the user is asked. */
const MANY_STALLS = 2

interface MindCaseInputs {
  readonly sessionId: string
  readonly sounds: GameSoundPlayer
  /** `byVote`: the user has just cast the last vote, and sees them turned one by one. Resolves when that is closed. */
  showEnd(session: MindCaseSession, byVote: boolean): Promise<unknown>
}

export const say = (text: string) => showToast(text, { place: 'centre' })

/** Where a question that never got through waits for the next opening of its sheet. */
export const questionPlace = (sessionId: string, isSecret: boolean) =>
  `mind case ${sessionId} ${isSecret ? 'whisper' : 'question'}`

const drafts = typedLines('mind case')

const hasMoved = (now: MindCaseSession, before: MindCaseSession) =>
  now.phase !== before.phase || now.actions.length > before.actions.length

/** A game while it is being played. The service plays for the agents and judges; they speak here one after the other. */
export function createMindCaseGame(
  page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>,
  { sessionId, sounds, showEnd }: MindCaseInputs,
) {
  const isStalled = stateHolder(false)
  const isLeaving = stateHolder(false)
  const isSealing = stateHolder(false)
  const requests = createRepeatable<MindCaseSession>()
  const pause = createSteppedPlay<Step>(page)
  const game = followRecord<MindCaseSession>(page, {
    load: () => api.fetchMindCase(sessionId),
    nextLook: (now) => (areAgentsSpeaking(now) && now.isPending && !isStalled.get() ? PAUSE : undefined),
    isOlder: (answer, shown) => answer.actions.length < shown.actions.length,
  })
  let shown: MindCaseSession | undefined
  let lastError: unknown
  let stalls = 0
  let isEndedByVote = false

  const end = createEndNotice(page, {
    // whoever has given up is on their way out
    isTime: () => shown !== undefined && isCaseOver(shown) && !isLeaving.get(),
    tell() {
      if (!shown) return
      if (isEndedByVote) {
        haptic('heavy')
        sounds.play('audio/licensed/game_sfx_card_reveal.ogg', 0.62)
      }
      void showEnd(shown, isEndedByVote).finally(() => isSealing.set(false))
    },
    delay: 320,
  })

  /** What the service has although its answer got lost, maybe after the user had left, needn't be said again. */
  function dropSaid(news: readonly MindCaseAction[]) {
    const isSaid = (text = '') => news.some(({ content }) => content !== '' && content === text.trim())
    if (isSaid(drafts.of(sessionId).get())) drafts.of(sessionId).set('')
    for (const place of [questionPlace(sessionId, false), questionPlace(sessionId, true)])
      if (isSaid(unsavedTexts.read(place))) unsavedTexts.drop(place)
  }

  function take(now: MindCaseSession) {
    const before = shown
    shown = now
    dropSaid(now.actions.slice(before?.actions.length))
    const isNewEnd = isCaseOver(now) && !(before && isCaseOver(before))
    if (isNewEnd) {
      drafts.of(sessionId).set('')
      isEndedByVote = isSealing.get()
      if (!isLeaving.get()) sounds.play('audio/licensed/game_sfx_result.ogg', 0.74)
      end.consider()
    } else if (before && countStatements(now) > countStatements(before)) {
      sounds.play('audio/licensed/game_sfx_notice.ogg', 0.48)
    }
    const hasProgress = !before || countStatements(now) > countStatements(before)
    if (!areAgentsSpeaking(now) || hasProgress) goOn()
  }

  function goOn() {
    stalls = 0
    isStalled.set(false)
  }

  function planNext() {
    const { value, busy } = game.state.get()
    const isTime =
      value && areAgentsSpeaking(value) && !value.isPending && !busy && !isStalled.get() && !isLeaving.get()
    if (!isTime) pause.stop()
    else if (!pause.state.get()) pause.play([{ lasts: PAUSE }], () => void hearNext())
  }

  game.state.watch(({ value, error }) => {
    if (value && value !== shown) take(value)
    // a look that failed while an agent was writing: the user says when to go on
    if (value && error && error !== lastError && areAgentsSpeaking(value)) isStalled.set(true)
    lastError = error
    planNext()
  })

  async function hearNext() {
    const before = game.state.get().value
    if (!before || !areAgentsSpeaking(before)) return
    const send = (id: string) => api.requestNextStatement(before.id, id)
    try {
      const key = `${before.id} next ${countStatements(before)}`
      const now = await game.command(
        'next',
        () => requests.run(key, send),
        (latest) => hasMoved(latest, before),
      )
      if (!now) return
      if (page.isCurrent()) haptic('light')
      stalls = areAgentsSpeaking(now) && countStatements(now) <= countStatements(before) ? stalls + 1 : 0
      if (stalls < MANY_STALLS) return
      isStalled.set(true)
      say('现场暂时没有推进，点一下继续陈述')
    } catch (error) {
      isStalled.set(true)
      tellFailure(error, '这一段记忆暂时没有接上', say)
    }
    planNext()
  }

  /** Answers whether it was done. Nothing happens while something else runs. */
  async function act(
    what: string,
    fallback: string,
    send: (sessionId: string, requestId: string) => Promise<MindCaseSession>,
  ): Promise<boolean> {
    const { value: before, busy } = game.state.get()
    if (!before || busy || isCaseOver(before)) return false
    const key = [before.id, before.phase, before.actions.length, what].join()
    try {
      const now = await game.command(
        what,
        () => requests.run(key, (id) => send(before.id, id)),
        (latest) => hasMoved(latest, before),
      )
      if (now) haptic('selection')
      return now !== undefined
    } catch (error) {
      tellFailure(error, fallback, say)
      return false
    }
  }

  void game.refresh()
  return {
    state: game.state,
    reload: game.refresh,
    isStalled,
    /** The last votes are on their way, or are being turned: until then nobody reads them on the table. */
    isSealing,
    /** The user has done something, and the service is thinking about it. */
    isBusy: derivedHolder(() => {
      const { busy } = game.state.get()
      return isLeaving.get() || (busy !== undefined && busy !== 'next')
    }, [game.state, isLeaving]),
    /** "查看完整真相": the votes were turned already, or never will be. */
    showTruth() {
      end.skip()
      if (shown) void showEnd(shown, false)
    },
    draftOf: (id: string) => drafts.of(id),

    /** "继续陈述": after the statements have stopped. */
    continueStatements() {
      const { value, busy } = game.state.get()
      if (!value || busy) return
      goOn()
      if (value.isPending) void game.refresh()
      else void hearNext()
    },

    sealMemory: () => act('acknowledge', '记忆确认失败', api.acknowledgeMemory),

    async submitStatement() {
      const draft = drafts.of(sessionId)
      const typed = draft.get()
      const text = typed.trim()
      if (!text) return say('先说出你最确信的一个细节')
      if (graphemes(text).length > LONGEST_STATEMENT) return say(`回忆陈述最多${LONGEST_STATEMENT}字`)
      // what was typed meanwhile stays
      const emptyDraft = () => draft.set((now) => (now === typed ? '' : now))
      const isSaid = await act(`statement ${text}`, '回忆陈述提交失败', async (id, requestId) => {
        const answer = await api.sendStatement(id, text, requestId)
        // also when the page has closed
        emptyDraft()
        return answer
      })
      if (isSaid) emptyDraft()
    },

    /** In public, or as a whisper. */
    async ask(targetId: string, text: string, isSecret: boolean) {
      const send = isSecret ? api.sendWhisper : api.sendQuestion
      const dropText = () => unsavedTexts.drop(questionPlace(sessionId, isSecret))
      const isAsked = await act(
        `ask ${targetId} ${text}`,
        isSecret ? '秘密交谈失败' : '公开质询失败',
        async (id, requestId) => {
          const answer = await send(id, targetId, text, requestId)
          dropText()
          return answer
        },
      )
      if (isAsked) dropText()
    },

    hearEcho: (targetId: string) =>
      act(`echo ${targetId}`, '记忆回声使用失败', (id, requestId) => api.hearMemoryEcho(id, targetId, requestId)),

    async vote(targetId: string) {
      isSealing.set(true)
      const isCast = await act(`vote ${targetId}`, '最终投票失败', (id, requestId) =>
        api.sendVote(id, targetId, requestId),
      )
      if (!isCast || !isEndedByVote) isSealing.set(false)
    },

    /** The user leaves for good, whatever comes of it. */
    async abandon() {
      isLeaving.set(true)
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
