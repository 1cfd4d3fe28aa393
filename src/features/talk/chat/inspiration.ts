import { isPhoneBindRequired } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { isRefusal } from '@/shared/outbox'
import { aiPricing } from '@/shared/pricing'
import { showEnergyShortNotice, showToast, tellFailure } from '@/ui/feedback'
import { fetchInspirations } from './api'
import { agentOfPlace, type OpenArchive } from './archivePlace'
import type { LoadStatus } from './chatState'
import type { ChatStore } from './chatStore'
import { type PaidAnswer, paidAnswersFor } from './paidAnswers'
import { isEnergyShort } from './replyFailures'

/** What the user could say next, in the service's words. */
export interface InspirationState {
  readonly suggestions: readonly string[]
  readonly status: LoadStatus
}

/** Until there is an answer the same ones are asked for, and paid once. */
const ideas = paidAnswersFor('inspiration', ({ id, place }) => fetchInspirations(agentOfPlace(place), id))

export function createInspiration(chat: ChatStore, archive: OpenArchive) {
  const { page } = chat
  const inspiration = stateHolder<InspirationState>({ suggestions: [], status: 'success' })

  /** What the panel waits for. Another conversation has questions of its own. */
  let shown: PaidAnswer<string[]> | undefined
  /** It came while the panel was closed: whoever leaves without a look finds it at the next opening. */
  let unseen: PaidAnswer<string[]> | undefined

  async function see(): Promise<void> {
    const seen = unseen
    unseen = undefined
    await seen?.take()
  }
  chat.openPanel.watch((panel) => {
    if (panel === 'inspiration') void see()
  })

  async function follow(asked: PaidAnswer<string[]>, isLooking: boolean): Promise<void> {
    const before = inspiration.get()
    shown = asked
    const isWanted = () => page.alive && shown === asked
    inspiration.patch({ status: 'loading' })
    try {
      const suggestions = await asked.answer
      if (!isWanted()) return
      unseen = asked
      if (isLooking || chat.openPanel.get() === 'inspiration') await see()
      inspiration.set({ suggestions, status: 'success' })
    } catch (error) {
      if (!isWanted()) return
      await asked.take()
      if (isEnergyShort(error)) {
        inspiration.set({ ...before, status: 'success' })
        showEnergyShortNotice(aiPricing.get().generationCost)
        return
      }
      inspiration.set({ suggestions: [], status: 'error' })
      // The panel itself says that it failed; the service's reason is more.
      if (isRefusal(error) && !isPhoneBindRequired(error)) tellFailure(error, '生成失败，请重试', showToast)
    }
  }

  return {
    inspiration,

    async loadInspirations(): Promise<void> {
      if (inspiration.get().status === 'loading') return
      await see()
      await follow(ideas.ask({ place: archive.place(), key: '' }, archive.isOpen), true)
    },

    /** Another conversation is being opened: what comes from now on waits for the next opening of this one. */
    leaveInspirations() {
      shown = undefined
      unseen = undefined
      inspiration.reset()
    },

    /** For a chat that has just been loaded: what was asked for there and left unseen comes. */
    async resumeInspirations(): Promise<void> {
      await Promise.all([ideas.outbox.ready(), archive.resolve()])
      if (!page.alive || inspiration.get().status === 'loading') return
      const left = ideas.findUnseen(archive.isOpen)
      if (left) await follow(left, false)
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
