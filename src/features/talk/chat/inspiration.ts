import { isPhoneBindRequired } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { showEnergyShortNotice } from '@/shared/energyShortage'
import { isRefusal } from '@/shared/outbox'
import { aiPricing } from '@/shared/pricing'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchInspirations } from './api'
import { agentOfPlace, type OpenArchive } from './archivePlace'
import type { LoadStatus } from './chatState'
import type { ChatStore } from './chatStore'
import { type PaidAnswer, paidAnswersFor } from './paidAnswers'
import { isEnergyShort } from './replyFailures'
import { keepShownAnswers } from './shownAnswers'
import { isFinishedReply } from './timeline'

/** What the user could say next, in the service's words. */
export interface InspirationState {
  readonly suggestions: readonly string[]
  readonly status: LoadStatus
}

/** Until there is an answer the same ones are asked for, and paid once. */
const ideas = paidAnswersFor('inspiration', ({ id, place }) => fetchInspirations(agentOfPlace(place), id))
/** By the reply after which they were shown, or the conversation where there was none. */
const shownIdeas = keepShownAnswers('inspiration')

export function createInspiration(chat: ChatStore, archive: OpenArchive) {
  const { page, state } = chat
  const inspiration = stateHolder<InspirationState>({ suggestions: [], status: 'success' })

  /** What the panel waits for. Another conversation has questions of its own. */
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
      // what was paid for stays; only an empty panel itself says that it failed
      const hasEarlier = before.suggestions.length > 0
      inspiration.set(hasEarlier ? { ...before, status: 'success' } : { suggestions: [], status: 'error' })
      // the service's reason is more than the panel knows
      if ((hasEarlier || isRefusal(error)) && !isPhoneBindRequired(error))
        tellFailure(error, '生成失败，请重试', showToast)
    }
  }

  /** What was shown here before, unless something newer has come meanwhile. */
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

    /** Another conversation is being opened: what comes from now on waits for the next opening of this one. */
    leaveInspirations() {
      awaited = undefined
      inspiration.reset()
    },

    /** For a chat that has just been loaded: what was asked for there comes, or else what was shown last. */
    async resumeInspirations(): Promise<void> {
      await Promise.all([ideas.outbox.ready(), archive.resolve()])
      if (!page.alive || inspiration.get().status === 'loading') return
      const left = ideas.findUnseen(archive.isOpen)
      await (left ? follow(left) : showAgain())
    },

    /** Puts it into the input; the user may change it before it is sent. */
    pickInspiration(text: string) {
      haptic('selection')
      chat.closePanels()
      chat.input.set(text)
      chat.view().focusInput()
    },
  }
}
