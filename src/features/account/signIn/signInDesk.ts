import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { firstSignInState, refuseForConsent } from './signInState'

/** What all ways to sign in share: the page's state, the typed text, and that only one request runs at a time. */
export function createSignInDesk(page: Pick<Page, 'alive'>) {
  const state = stateHolder(firstSignInState)
  const fields = stateHolder({ account: '', password: '', phone: '', code: '', bindPhone: '', bindCode: '' })
  const isLoading = () => state.get().status === 'loading'
  return {
    page,
    state,
    fields,
    isLoading,
    fail: (errorText: string) => state.patch({ status: 'failure', errorText }),

    /** Returns whether both boxes are ticked. If not, the page shows an error. */
    requireConsent(): boolean {
      const errorText = refuseForConsent(state.get())
      // Only the end of a request may leave "loading", or a second one could start meanwhile.
      if (errorText) state.patch({ errorText, status: isLoading() ? 'loading' : 'idle' })
      return errorText === undefined
    },

    async attempt(run: () => Promise<unknown>, onError: (error: unknown) => void) {
      if (isLoading()) return
      state.patch({ status: 'loading', errorText: undefined, conflictPhone: undefined })
      try {
        await run()
      } catch (error) {
        if (page.alive) onError(error)
      }
    },
  }
}

export type SignInDesk = ReturnType<typeof createSignInDesk>
