import { formatTokenPrices, type TokenPrices } from '@/shared/models'
import type { ContextUsage } from './records/contextUsage'

/** Returns undefined if no price is known. */
export const unitPriceText = (prices: TokenPrices | undefined): string | undefined =>
  prices?.inputPricePer1m === undefined && prices?.outputPricePer1m === undefined
    ? undefined
    : formatTokenPrices(prices)

/** 12345 → "1.2 万" */
export function formatTokenCount(count: number): string {
  if (count < 10_000) return String(Math.max(count, 0))
  const tenThousands = count / 10_000
  return `${tenThousands < 100 ? Number(tenThousands.toFixed(1)) : Math.round(tenThousands)} 万`
}

export const formatCostRange = (least: number, most: number): string => (least < most ? `${least}~${most}` : `${most}`)

/** The cost of the next reply. Undefined if it isn't billed by tokens or can't be estimated. */
export function nextCostText({ tokenBilled, costWaived, nextCostMin, nextCostMax }: ContextUsage): string | undefined {
  if (!tokenBilled || nextCostMin === undefined || nextCostMax === undefined) return undefined
  return costWaived ? '0' : formatCostRange(nextCostMin, nextCostMax)
}
