import { type Page, router } from '@/core/router'
import type { CreationEntry } from './entries'

/** The codes that the service knows the kinds of cards by. */
export type CardKind = 'SINGLE' | 'GROUP' | 'GAME' | 'LIVE'

/** Each kind of card is made on a page of its own, so an agent needs the question first. */
export async function openCreationEntry(
  { route }: Pick<CreationEntry, 'route'>,
  page: Pick<Page, 'alive'>,
  askCardKind: () => Promise<CardKind | undefined>,
): Promise<void> {
  if (route !== '/createAgent') return void router.push(route)
  const kind = await askCardKind()
  if (!kind || !page.alive) return
  if (kind === 'SINGLE') void router.push('/createAgent')
  else if (kind === 'LIVE') void router.push('/createLiveCard')
  else void router.push('/createCard', { card_type: kind })
}
