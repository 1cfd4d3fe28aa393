import { loadOrTell } from '@/ui/feedback'

type Extras = typeof import('./extras')

/** Called ahead: a failure is no matter, the first tap asks again. */
export const prepareExtras = () => void import('./extras').catch(console.debug)

export const loadExtras = (): Promise<Extras | undefined> => loadOrTell(() => import('./extras'))

/** Does it as soon as the code is there, which is mostly at once. */
export async function withExtras(act: (extras: Extras) => unknown): Promise<void> {
  const extras = await loadExtras()
  if (extras) await act(extras)
}
