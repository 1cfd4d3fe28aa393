import type { Page } from '@/core/router'
import { keepWork } from '@/shared/keptWork'
import type { SignIn } from './signIn'

/** Phones often unload the app while the user reads the code in another one. The typed number is still there then. */
export async function keepNumber(page: Pick<Page, 'onClose'>, { state, fields }: Pick<SignIn, 'state' | 'fields'>) {
  const isSignedIn = () => state.get().status === 'success'
  const kept = keepWork(page, {
    name: () => 'sign_in',
    state: fields,
    write: () => (!isSignedIn() && fields.get().phone) || undefined,
  })
  state.watch(() => isSignedIn() && void kept.forget())
  const phone = await kept.start()
  if (phone && !fields.get().phone) fields.patch({ phone })
}
