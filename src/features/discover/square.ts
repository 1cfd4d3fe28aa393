/*
 * Keeps the list of recommended agents: first page, further pages and agents the user doesn't
 * want. Refresh and loadMore both fetch through loadPage, and every refresh raises a counter that
 * makes answers to older requests void. Ids that were hidden are kept apart from the rows, so they
 * stay away when pages are loaded again. Below the factory, one shared square is joined to the
 * chosen filter and sort, and openSquare decides when it loads by itself.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import {
  feedRefreshCounter,
  fetchRandomAgents,
  RECOMMENDATIONS_PER_PAGE,
  sendRecommendationEvent,
} from '@/shared/agents'
import { firstPagedList, mergeRows, type PagedListState } from '@/shared/pagedList'
import { cleanErrorText } from '@/ui/text/cleanErrorText'
import { type AgentFilter, agentFilter, noFilter, type SquareSort, squareSort } from './filter'
import { parseSquareCard, type SquareAgentCard } from './squareCard'

type Listing = AgentFilter & { readonly sort: SquareSort }

/** A page may hold nothing new; so many are tried in a row. */
const TRIES = 3

const idOf = (card: SquareAgentCard) => card.modelId

export interface Square {
  readonly state: Watchable<PagedListState<SquareAgentCard>>
  /** The first page anew; the cards stay until it is there. Of several calls the last one wins. */
  refresh(listing: Listing): Promise<void>
  loadMore(listing: Listing): Promise<void>
  /** Takes an agent away and tells the service; brings it back and answers false when that fails. */
  hide(modelId: string): Promise<boolean>
}

export function createSquare(): Square {
  const state = stateHolder<PagedListState<SquareAgentCard>>(firstPagedList)
  // Never emptied by a refresh: an id leaves it when the service didn't take the event.
  const hidden = new Set<string>()
  let newest = 0
  let batch = 0

  async function loadPage(first: number, { sort, cardType, gender, tag }: Listing, listed: readonly SquareAgentCard[]) {
    // Remembers which refresh this belongs to. The batch is read anew for each request, but once
    // another refresh has begun the loop ends with the answer in hand, so no further page is asked
    // for with a batch that isn't its own.
    const mine = newest
    const known = new Set(listed.map(idOf))
    for (let page = first; ; page++) {
      const answer = await fetchRandomAgents({
        page,
        batch,
        sort,
        cardType,
        gender: gender === '全部' ? undefined : gender,
        tag,
      })
      const items = answer.items.map(parseSquareCard).filter(({ modelId }) => !hidden.has(modelId))
      // Without a word from the service, a full page means there is more. The raw answer is
      // counted, because hidden agents would make a full page look short.
      const hasMore = answer.hasMore ?? answer.items.length >= RECOMMENDATIONS_PER_PAGE
      // Starting at page 2, the pages 2, 3 and 4 are tried at most. The page returned is the last
      // one fetched, so the next loadMore goes on behind it.
      const isLast = !hasMore || page - first === TRIES - 1 || mine !== newest
      if (isLast || items.some(({ modelId }) => !known.has(modelId))) return { items, hasMore, page }
    }
  }

  return {
    state,
    async refresh(listing) {
      // the service shuffles anew for each batch; the first load and the other orders have none
      batch = listing.sort === 'recommend' && newest > 0 ? batch + 1 : 0
      // Must come after the batch is worked out, which needs to know whether there was a refresh
      // before.
      const mine = ++newest
      state.patch({ status: 'loading', loadingMore: false, errorText: undefined })
      try {
        const loaded = await loadPage(1, listing, [])
        if (mine === newest) state.patch({ ...loaded, status: 'success' })
      } catch (error) {
        if (mine === newest) state.patch({ status: 'error', errorText: cleanErrorText(error, '加载失败') })
      }
    },
    async loadMore(listing) {
      const { status, loadingMore, hasMore, page, items } = state.get()
      // Refuses during a refresh, after a failed one, while a page is on its way and at the end. A
      // failed further page leaves status at 'success', so it can be tried again.
      if (status !== 'success' || loadingMore || !hasMore) return
      const mine = newest
      state.patch({ loadingMore: true })
      try {
        const loaded = await loadPage(page + 1, listing, items)
        // Nothing to tidy up here: the newer refresh has already set loadingMore to false.
        if (mine !== newest) return
        // The rows are read again, because a card may have been hidden during the wait; merging
        // into the earlier items would bring it back.
        const merged = mergeRows(state.get().items, loaded.items, idOf)
        state.patch({ ...loaded, items: merged, loadingMore: false, errorText: undefined })
      } catch (error) {
        if (mine === newest) state.patch({ loadingMore: false, errorText: cleanErrorText(error, '加载失败') })
      }
    },
    async hide(modelId) {
      const { items } = state.get()
      const place = items.findIndex((card) => card.modelId === modelId)
      const card = items[place]
      // An agent that isn't listed counts as done, so a second tap sends no second event.
      if (!card) return true
      const mine = newest
      hidden.add(modelId)
      state.patch({ items: items.filter((other) => other.modelId !== modelId) })
      if (await sendRecommendationEvent('UNLIKE', modelId)) return true
      hidden.delete(modelId)
      const now = state.get().items
      // The card returns to its old place unless a refresh has begun since or it is listed
      // already. If the list has become shorter than that place, toSpliced adds it at the end.
      if (mine === newest && !now.some((other) => other.modelId === modelId))
        state.patch({ items: now.toSpliced(place, 0, card) })
      return false
    },
  }
}

export const square = createSquare()

const currentListing = (): Listing => ({ ...agentFilter.get(), sort: squareSort.get() })

export const reloadSquare = () => square.refresh(currentListing())

export const loadMoreOfSquare = () => square.loadMore(currentListing())

export function resetFilter() {
  // The filter has to be set first, as reloadSquare reads it at once.
  agentFilter.set(noFilter)
  void reloadSquare()
}

/**
 * The counter's value at the last load that openSquare started; undefined until then, so the first
 * opening loads.
 */
let loadedFor: number | undefined

/** Loads when the square is opened for the first time, or for somebody else than before. */
export function openSquare() {
  const reader = feedRefreshCounter.get()
  if (loadedFor === reader) return
  loadedFor = reader
  void reloadSquare()
}
