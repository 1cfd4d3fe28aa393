import type { ContextUsage } from './records/contextUsage'

/** How prices and amounts of tokens are written. */

interface TokenPrices {
  readonly inputPricePer1m?: number
  readonly outputPricePer1m?: number
}

/** The service counts prices in thousandths: 1500 → "1.5". */
const formatTokenPrice = (price: number | undefined): string =>
  price === undefined || price < 0 ? '-' : String(price / 1000)

export const formatTokenPrices = ({ inputPricePer1m, outputPricePer1m }: TokenPrices): string =>
  `输入 ${formatTokenPrice(inputPricePer1m)} · 输出 ${formatTokenPrice(outputPricePer1m)} 能量/千 token`

/** Nothing where no price is known. */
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

/** What the next reply will cost, where that can be told. */
export function nextCostText({ tokenBilled, costWaived, nextCostMin, nextCostMax }: ContextUsage): string | undefined {
  if (!tokenBilled || nextCostMin === undefined || nextCostMax === undefined) return undefined
  return costWaived ? '0' : formatCostRange(nextCostMin, nextCostMax)
}
