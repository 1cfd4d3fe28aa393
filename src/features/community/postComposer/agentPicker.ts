/*
 * Runs the choice of an agent: two paged lists, one for each tab, share a search keyword, and a
 * picked candidate is checked by the service before it goes to the composer. Typing changes
 * `search` at once, but the lists follow `keyword`, which is updated after a pause. If the service
 * has no candidates to offer at all, the composer is told to stop recommending.
 */
import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { type PagedHolder, pagedHolder } from '@/core/pagedHolder'
import type { Page } from '@/core/router'
import type { PostAgentRef } from '@/shared/records/references'
import { checkEligibility, fetchCandidates } from './api'
import { type CandidateTab, ineligibleText, type PostAgentCandidate, toPostAgent } from './candidate'

/**
 * Milliseconds without typing before the search runs.
 */
const SEARCH_AFTER = 350

interface PickerState {
  readonly tab: CandidateTab
  /** The text in the search field. */
  readonly search: string
  /** The text that the lists are searched for. */
  readonly keyword: string
  readonly notice: string
  /** The id of the agent that the service is checking. */
  readonly checkingId: string
  /**
   * False until an answer says otherwise; an answer that leaves it out keeps the last known value.
   */
  readonly requireAgent: boolean
}

interface PickerOwner {
  pickRecommendedAgent(agent: PostAgentRef): void
  stopRecommending(): void
}

/** Lets the user choose the agent that a post recommends. */
export function createAgentPicker(page: Pick<Page, 'alive' | 'onClose'>, composer: PickerOwner, notice: string) {
  const state = stateHolder<PickerState>({
    tab: 'own',
    search: '',
    keyword: '',
    notice,
    checkingId: '',
    requireAgent: false,
  })
  // Shared by both lists, so the composer is told once even if both tabs, or repeated refreshes,
  // find the service missing.
  let isMissing = false
  let timer: ReturnType<typeof setTimeout> | undefined
  const stopTimer = () => clearTimeout(timer)
  // Keeps a pending search from running after the page has closed.
  page.onClose(stopTimer)

  const listOf = (tab: CandidateTab) =>
    pagedHolder<PostAgentCandidate, string>({
      query: () => state.get().keyword,
      async load(index, keyword) {
        const answer = await fetchCandidates(tab, keyword, index)
        if (!answer) {
          if (!isMissing && page.alive) composer.stopRecommending()
          isMissing = true
          return { items: [], hasMore: false }
        }
        if (answer.requireAgent !== undefined) state.patch({ requireAgent: answer.requireAgent })
        return answer
      },
      keyOf: ({ agentId }) => agentId,
    })
  const lists: Record<CandidateTab, PagedHolder<PostAgentCandidate>> = { own: listOf('own'), linked: listOf('linked') }

  function applySearch() {
    const keyword = state.get().search.trim()
    // Typing "ab " after "ab" gives the same trimmed keyword, so the lists keep their items.
    if (keyword === state.get().keyword) return
    state.patch({ keyword })
    // the visible list then loads again by itself
    for (const list of Object.values(lists)) list.reset()
  }

  return {
    state: state as Watchable<PickerState>,
    lists,
    selectTab: (tab: CandidateTab) => state.patch({ tab }),

    search(text: string) {
      state.patch({ search: text })
      stopTimer()
      timer = setTimeout(applySearch, SEARCH_AFTER)
    },

    async pick(candidate: PostAgentCandidate) {
      // A second tap is dropped while a check runs. The id is set before the first await, so even
      // two calls in the same tick lead to one check.
      if (state.get().checkingId) return
      if (!candidate.eligible) return state.patch({ notice: candidate.ineligibleReason ?? '暂时不能推荐这个智能体' })
      state.patch({ checkingId: candidate.agentId, notice: '' })
      try {
        const eligibility = await checkEligibility(candidate.agentId)
        // The user may have left during the check, and a late answer must not change the composer.
        // The finally block still runs.
        if (!page.alive) return
        if (eligibility.eligible) composer.pickRecommendedAgent(toPostAgent(candidate))
        else state.patch({ notice: ineligibleText(eligibility) })
      } catch (error) {
        state.patch({ notice: apiErrorTextOr(error, '校验失败，请稍后再试') })
      } finally {
        state.patch({ checkingId: '' })
      }
    },
  }
}

export type AgentPicker = ReturnType<typeof createAgentPicker>
