import { isPhoneBindRequired } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { showEnergyShortNotice } from '@/shared/energyShortage'
import { isRefusal } from '@/shared/outbox'
import { aiPricing } from '@/shared/pricing'
import { takeSuggestion } from '@/shared/talk/takeSuggestion'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchInspirations } from './api'
import { agentOfPlace, type OpenArchive } from './archivePlace'
import type { LoadStatus } from './chatState'
import type { ChatStore } from './chatStore'
import { type PaidAnswer, paidAnswersFor } from './paidAnswers'
import { isEnergyShort } from './replyFailures'
import { keepShownAnswers } from './shownAnswers'
import { isFinishedReply } from './timeline'

/** Suggestions for the user's next message. */
export interface InspirationState {
  readonly suggestions: readonly string[]
  readonly status: LoadStatus
}

/** Until there is an answer, a repeated request has the same id and is only paid once. */
const ideas = paidAnswersFor('inspiration', ({ id, place }) => fetchInspirations(agentOfPlace(place), id))
/** Stored with the id of the newest reply at that time, or with the conversation if there was no reply. */
const shownIdeas = keepShownAnswers('inspiration')

export function createInspiration(chat: ChatStore, archive: OpenArchive) {
  const { page, state } = chat
  const inspiration = stateHolder<InspirationState>({ suggestions: [], status: 'success' })

  /** The request that the panel is waiting for. Opening another conversation resets it. */
  let awaited: PaidAnswer<string[]> | undefined

  async function follow(asked: PaidAnswer<string[]>): Promise<void> {
    const before = inspiration.get()
    awaited = asked
    const isWanted = () => page.alive && awaited === asked
    inspiration.patch({ status: 'loading' })
    try {
      const suggestions = await asked.answer
      if (!isWanted()) return
      await shownIdeas.keep(state.get().messages.find(isFinishedReply)?.id ?? archive.place(), suggestions)
      await asked.take()
      if (isWanted()) inspiration.set({ suggestions, status: 'success' })
    } catch (error) {
      if (!isWanted()) return
      await asked.take()
      if (isEnergyShort(error)) {
        inspiration.set({ ...before, status: 'success' })
        showEnergyShortNotice(aiPricing.get().generationCost)
        return
      }
      // earlier suggestions stay, because the user has paid for them. Only an empty panel shows the failure itself
      const hasEarlier = before.suggestions.length > 0
      inspiration.set(hasEarlier ? { ...before, status: 'success' } : { suggestions: [], status: 'error' })
      // the panel doesn't show the service's reason
      if ((hasEarlier || isRefusal(error)) && !isPhoneBindRequired(error))
        tellFailure(error, '生成失败，请重试', showToast)
    }
  }

  /** Shows the suggestions of the last visit, unless there are newer ones by now. */
  async function showAgain(): Promise<void> {
    const before = inspiration.get()
    const replies = state.get().messages.filter(isFinishedReply)
    const suggestions = await shownIdeas.find(
      (about) => archive.isOpen(about) || replies.some(({ id }) => id === about),
    )
    if (inspiration.get() === before && suggestions.length > 0) inspiration.set({ suggestions, status: 'success' })
  }

  return {
    inspiration,

    async loadInspirations(): Promise<void> {
      if (inspiration.get().status === 'loading') return
      await follow(ideas.ask({ place: archive.place(), key: '' }, archive.isOpen))
    },

    /** Stops waiting for suggestions. If they weren't shown yet, the next opening of the conversation shows them. */
    leaveInspirations() {
      awaited = undefined
      inspiration.reset()
    },

    /**
     * Call this when a chat has been loaded. Shows suggestions that the user hasn't seen yet, or else the last ones.
     */
    async resumeInspirations(): Promise<void> {
      await Promise.all([ideas.outbox.ready(), archive.resolve()])
      if (!page.alive || inspiration.get().status === 'loading') return
      const left = ideas.findUnseen(archive.isOpen)
      await (left ? follow(left) : showAgain())
    },

    /** Puts the suggestion into the input, where the user can change it. */
    pickInspiration(text: string) {
      haptic('selection')
      chat.closePanels()
      takeSuggestion(page, chat.input, inspiration.get().suggestions, text)
      chat.view().focusInput()
    },
  }
}
