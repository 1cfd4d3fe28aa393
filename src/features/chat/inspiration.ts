import { isPhoneBindRequired } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { isRefusal, outboxFor } from '@/shared/outbox'
import { aiPricing } from '@/shared/pricing'
import { showEnergyShortNotice, showToast, tellFailure } from '@/ui/feedback'
import { fetchInspirations } from './api'
import type { LoadStatus } from './chatState'
import type { ChatStore } from './chatStore'
import { InsufficientEnergyError } from './replyFailures'

/** What the user could say next, in the service's words. */
export interface InspirationState {
  readonly suggestions: readonly string[]
  readonly status: LoadStatus
}

/** Until there is an answer the same ones are asked for, and paid once. */
const requests = outboxFor('inspiration')

export function createInspiration(chat: ChatStore) {
  const { agentId, state, page } = chat
  const inspiration = stateHolder<InspirationState>({ suggestions: [], status: 'success' })

  return {
    inspiration,

    async loadInspirations(): Promise<void> {
      const before = inspiration.get()
      if (before.status === 'loading') return
      inspiration.patch({ status: 'loading' })
      // After another message other words fit.
      const key = state.get().messages.find(({ kind, typing }) => kind === 'text' && !typing)?.id ?? ''
      try {
        const suggestions = await requests.send({ place: agentId, key }, ({ id }) => fetchInspirations(agentId, id))
        inspiration.set({ suggestions, status: 'success' })
      } catch (error) {
        if (!page.alive) return
        if (error instanceof InsufficientEnergyError) {
          inspiration.set({ ...before, status: 'success' })
          showEnergyShortNotice(aiPricing.get().generationCost)
          return
        }
        inspiration.set({ suggestions: [], status: 'error' })
        // The panel itself says that it failed; the service's reason is more.
        if (isRefusal(error) && !isPhoneBindRequired(error)) tellFailure(error, '生成失败，请重试', showToast)
      }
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
