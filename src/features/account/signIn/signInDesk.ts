import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { firstSignInState, refuseForConsent } from './signInState'

/** What all ways to sign in share: what the page shows, what was typed, and one request at a time. */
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

    /** Whether both boxes are ticked; if not, the page says so. */
    requireConsent(): boolean {
      const errorText = refuseForConsent(state.get())
      // Only the end of a request leaves "loading": otherwise a second sign-in could start beside it.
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
