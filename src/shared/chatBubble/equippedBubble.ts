import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { fetchBubbleCatalogue } from './api'
import type { BubbleItem } from './bubbles'

/** The skin of the user's own messages. Undefined for the plain one. The bubble store updates it. */
export const equippedBubble = perUser(() =>
  asyncHolder<BubbleItem | undefined>(async () => {
    const { items } = await fetchBubbleCatalogue()
    return items.find(({ equipped }) => equipped)
  }),
)
