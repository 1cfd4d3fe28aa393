import { stateHolder, type Watchable } from '@/core/holders'
import { session } from '@/core/session'
import { serviceTime } from '@/core/signing'
import { changeSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchReviewStatus, type ReviewedAgent, sendAppeal } from './api'
import { type ContentReviewStatus, REVIEW_MANUAL, REVIEW_PASSED, REVIEW_REJECTED } from './contentReview'

export type ReviewPhase =
  'loading' | 'reviewing' | 'passed' | 'rejected' | 'manual' | 'timeout' | 'unavailable' | 'appealed'

export interface ReviewProgressState {
  readonly phase: ReviewPhase
  readonly status: ContentReviewStatus | undefined
  readonly appealing: boolean
}

export interface ReviewProgress {
  readonly state: Watchable<ReviewProgressState>
  /** Never throws. The reason is kept for the next try until it has been sent. */
  appeal(reason: string): Promise<void>
}

const ASK_EVERY = 2000
const PATIENCE = 120_000

/** Reasons for appeals that haven't been sent yet, by agent. */
const drafts = new Map<string, string>()
session.onUserChange(() => drafts.clear())
/** Call this after each change, so that the text isn't lost if the sheet is closed. */
export const keepAppeal = (agentId: string, reason: string) => drafts.set(agentId, reason)
export const recallAppeal = (agentId: string): string => drafts.get(agentId) ?? ''

/** The agent whose check has ended last. Lists may still show that it is running. */
export const heardReview = stateHolder<ReviewedAgent | undefined>(undefined)
const OUTCOMES: readonly ReviewPhase[] = ['passed', 'rejected', 'manual', 'appealed']

function createProgress(agent: ReviewedAgent) {
  const state = stateHolder<ReviewProgressState>({ phase: 'loading', status: undefined, appealing: false })
  const openedAt = serviceTime()
  let timer: ReturnType<typeof setTimeout> | undefined
  let isAsking = false
  const user = session.generation()

  // the deadline is based on the service's clock
  const isLate = () => serviceTime() > (state.get().status?.deadlineAt?.getTime() ?? openedAt + PATIENCE)

  const choosePhase = ({ phase, status }: ReviewProgressState): ReviewPhase => {
    if (status?.state === undefined) return 'unavailable'
    if (status.state === REVIEW_PASSED) return 'passed'
    if (status.state === REVIEW_REJECTED) return 'rejected'
    if (status.state !== REVIEW_MANUAL) return isLate() ? 'timeout' : 'reviewing'
    return phase === 'appealed' || status.manualReason.toUpperCase() === 'APPEAL' ? 'appealed' : 'manual'
  }

  const enter = (phase: ReviewPhase) => {
    state.patch({ phase })
    clearTimeout(timer)
    if (phase === 'reviewing') timer = setTimeout(ask, ASK_EVERY)
    if (OUTCOMES.includes(phase)) heardReview.set({ ...agent })
  }

  const apply = (status: ContentReviewStatus | undefined) => {
    if (status) state.patch({ status })
    enter(choosePhase(state.get()))
  }

  async function ask() {
    if (isAsking || session.generation() !== user) return
    isAsking = true
    try {
      const status = await fetchReviewStatus(agent)
      // a newer answer or an appeal may have decided the check meanwhile
      if (isOpen(state.get())) apply(status)
    } catch {
      // a lost connection doesn't decide anything
      if (isOpen(state.get())) enter(isLate() ? 'timeout' : 'reviewing')
    } finally {
      isAsking = false
    }
  }

  return {
    state: state as Watchable<ReviewProgressState>,
    ask,
    apply,
    async appeal(reason: string) {
      if (state.get().appealing) return
      drafts.set(agent.agentId, reason)
      state.patch({ appealing: true })
      try {
        await changeSurely(
          () => sendAppeal(agent, reason),
          async () => (await fetchReviewStatus(agent))?.state === REVIEW_MANUAL,
        )
        drafts.delete(agent.agentId)
        state.patch({ appealing: false })
        enter('appealed')
      } catch (error) {
        state.patch({ appealing: false })
        // also shown after the sheet was closed, because the author believes that the appeal was sent
        tellFailure(error, '申请提交失败，请稍后再试', showToast)
      }
    },
  }
}

/** The latest progress of each agent, so that a page and a sheet above it share it. */
const followed = new Map<string, ReturnType<typeof createProgress>>()
session.onUserChange(() => followed.clear())

const isOpen = ({ phase }: ReviewProgressState) => phase === 'loading' || phase === 'reviewing'

/**
 * Follows the safety check of an agent until it is decided or takes too long. This continues after the sheet was
 * closed, because pages and lists with this agent wait for the result.
 */
export function followReview(agent: ReviewedAgent, initial?: ContentReviewStatus): ReviewProgress {
  const key = `${agent.kind ?? 'ORDINARY'} ${agent.agentId}`
  const known = followed.get(key)
  const isRunning = known !== undefined && isOpen(known.state.get())
  const progress = isRunning ? known : createProgress(agent)
  followed.set(key, progress)
  if (initial) progress.apply(initial)
  else if (!isRunning) void progress.ask()
  return progress
}
