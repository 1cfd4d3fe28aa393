import type { Page } from '@/core/router'
import { keepWork } from '@/shared/keptWork'
import type { SignIn } from './signIn'

/** Later, somebody else may be using the phone. */
const LONGEST_BREAK_MS = 10 * 60_000

/** Phones often unload the app while the user reads the code in another one. The typed number is still there then. */
export async function keepNumber(page: Pick<Page, 'onClose'>, { state, fields }: Pick<SignIn, 'state' | 'fields'>) {
  const isSignedIn = () => state.get().status === 'success'
  const kept = keepWork(page, {
    name: () => 'sign_in',
    state: fields,
    write: () => (isSignedIn() || !fields.get().phone ? undefined : `${Date.now()} ${fields.get().phone}`),
  })
  state.watch(() => isSignedIn() && void kept.forget())
  const [typedAt, phone] = (await kept.start())?.split(' ') ?? []
  const isRecent = Date.now() - Number(typedAt) < LONGEST_BREAK_MS
  if (phone && isRecent && !fields.get().phone) fields.patch({ phone })
}
