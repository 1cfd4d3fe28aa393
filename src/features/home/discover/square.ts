import { pagedHolder } from '@/core/pagedHolder'
import { perUser } from '@/core/perUser'
import { savedAgent, sendRecommendationEvent } from '@/shared/agents'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import { fetchSquareCards, type SquareQuery } from './api'
import { type AgentFilter, agentFilter, noFilter, type SquareSort, squareSort } from './filter'

const currentListing = (): Omit<SquareQuery, 'batch'> => ({ ...agentFilter.get(), sort: squareSort.get() })

export function createSquare(readListing = currentListing) {
  /** Agents that the user has removed. The service may send them again. */
  const unwanted = new Set<string>()
  let batch: number | undefined
  const list = pagedHolder({
    query(): SquareQuery {
      const listing = readListing()
      // the service shuffles the agents again for each batch; the first load and the other sort orders use batch 0
      batch = batch !== undefined && listing.sort === 'recommend' ? batch + 1 : 0
      return { ...listing, batch }
    },
    async load(page, query) {
      const { items, hasMore } = await fetchSquareCards(page, query)
      return { items: items.filter(({ agentId }) => !unwanted.has(agentId)), hasMore }
    },
    keyOf: ({ agentId }) => agentId,
  })
  return {
    ...list,
    /**
     * Removes an agent and tells the service. If that fails, the agent returns to the list, and the result is false.
     */
    async hide(agentId: string): Promise<boolean> {
      if (unwanted.has(agentId)) return true
      unwanted.add(agentId)
      const send = async () => {
        if (!(await sendRecommendationEvent('UNLIKE', agentId))) throw new Error('the agent stays')
      }
      try {
        await list.edit((cards) => cards.filter((card) => card.agentId !== agentId), send)
        return true
      } catch {
        unwanted.delete(agentId)
        return false
      }
    },
  }
}

export const square = perUser(() => createSquare())

savedAgent.watch((agent) => {
  if (!agent) return
  const { agentId, agentName, avatarUrl, isPrivate } = agent
  const changed = { agentName, avatarUrl, introduction: stripHtmlMarkup(agent.introduction), tagNames: agent.tags }
  void square.edit((cards) =>
    cards.flatMap((card) => (card.agentId !== agentId ? card : isPrivate ? [] : { ...card, ...changed })),
  )
})

/** Every change reloads the list. */
export function changeFilter(change: Partial<AgentFilter>) {
  agentFilter.patch(change)
  void square.refresh()
}

export const resetFilter = () => changeFilter(noFilter)

export function changeSort(sort: SquareSort) {
  squareSort.set(sort)
  void square.refresh()
}
