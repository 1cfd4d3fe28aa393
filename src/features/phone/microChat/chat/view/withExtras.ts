import { loadOrTell } from '@/ui/feedback'

type Extras = typeof import('./extras')

/** Loads the code in advance. A failure is ignored, because the first tap tries again. */
export const prepareExtras = () => void import('./extras').catch(console.debug)

export const loadExtras = (): Promise<Extras | undefined> => loadOrTell(() => import('./extras'))

/** Calls `act` when the code is loaded, which is usually immediately. */
export async function withExtras(act: (extras: Extras) => unknown): Promise<void> {
  const extras = await loadExtras()
  if (extras) await act(extras)
}
