/*
 * Loads one page of a ranking. The key picks the endpoint and the reader for its rows, and the
 * result tells the paged list whether to ask again.
 */
import { ApiException, apiGet, loggingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { MOST_PLACES, type RankingEntry, type RankingListKey, readAgentEntry, readRechargeEntry } from './ranking'

const PER_PAGE = 10

const requestRanking = ({ board, period }: RankingListKey, offset: number) => {
  const query = { page: offset, page_size: PER_PAGE }
  if (board === 'recharge') return apiGet('/model/rechargeMoney', { query: { ...query, period } })
  // "Mouth" is how the service spells it
  return apiGet(period === 'daily' ? '/model/getModelActivity' : '/model/getMouthModelActivity', { query })
}

/** Pages count from 0. The service expects the index of the first row instead. */
export async function fetchRankingPage(key: RankingListKey, page: number): Promise<ListPage<RankingEntry>> {
  const offset = page * PER_PAGE
  const rows = await loggingCall(requestRanking(key, offset))
  // A failed request ends here too, so it appears as an error and not as an empty ranking.
  if (!Array.isArray(rows)) throw new ApiException('榜单加载失败')
  const read = key.board === 'recharge' ? readRechargeEntry : readAgentEntry
  // Keeps the list within 100 places: at offset 90, at most 10 rows are read.
  const items = readObjectList(rows.slice(0, MOST_PLACES - offset), read)
  // Counts the received rows, not the items read from them.
  return { items, hasMore: rows.length >= PER_PAGE && offset + PER_PAGE < MOST_PLACES }
}
