import { type Page, router } from '@/core/router'
import type { CreationEntry } from './entries'

/** The service's codes for the kinds of cards. */
export type CardKind = 'SINGLE' | 'GROUP' | 'GAME' | 'LIVE'

/** Opens the page of an entry. For agents, the user first chooses the kind of card, because each has its own page. */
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
