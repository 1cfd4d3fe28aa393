/*
 * Fetches one page of an asset's ledger and turns the answer into typed records. fetchLedgerPage
 * sends the request, reads the page's own fields and passes each entry through readEntry. Both
 * accept camelCase and snake_case names, so callers see a single shape. The result extends
 * ListPage, with the balance and the availability flag beside the entries.
 */
import { apiGet, raisingCall } from '@/core/api'
import { asJsonObject, type JsonObject, readInt, readObjectList, readText, readTime } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'

export type Asset = 'ENERGY' | 'COPPER'

/** One change of a balance. */
export interface LedgerEntry {
  readonly id: string
  /** Negative if it was spent. */
  readonly changeAmount: number
  readonly balanceAfter: number
  /** Determines the entry's icon. */
  readonly businessType: string
  readonly description: string
  readonly createTime: Date | undefined
}

export interface LedgerPage extends ListPage<LedgerEntry> {
  readonly currentBalance: number
  /** The service is still setting up this user's ledger. */
  readonly unavailable: boolean
}

/**
 * `??` turns to the snake_case name only for null or undefined, so a `changeAmount` of 0 is kept.
 */
const readEntry = (item: JsonObject): LedgerEntry => ({
  id: readText(item.id),
  changeAmount: readInt(item.changeAmount ?? item.change_amount),
  balanceAfter: readInt(item.balanceAfter ?? item.balance_after),
  businessType: readText(item.businessType ?? item.business_type),
  description: readText(item.description, '资产变动'),
  createTime: readTime(item.createTime ?? item.create_time),
})

export async function fetchLedgerPage(assetType: Asset, cursor: string | undefined): Promise<LedgerPage> {
  const call = apiGet('/user/asset-ledger', { query: { assetType, cursor, limit: 30 } })
  // The optional chaining below covers an answer without an object, which then counts as having no
  // further page.
  const data = asJsonObject(await raisingCall('账单加载失败，请稍后重试', call))
  const next = readText(data?.nextCursor ?? data?.next_cursor)
  // Only a literal `true` counts. Entries sent along with it are dropped.
  const unavailable = data?.unavailable === true
  return {
    items: unavailable ? [] : readObjectList(data?.items, readEntry),
    // without a cursor, the first page would come again
    hasMore: (data?.hasMore ?? data?.has_more) === true && next !== '',
    cursor: next,
    currentBalance: readInt(data?.currentBalance ?? data?.current_balance),
    unavailable,
  }
}
