export interface TokenPrices {
  readonly inputPricePer1m?: number
  readonly outputPricePer1m?: number
}

/** Converts a price per million tokens to one per thousand tokens: 1500 → "1.5". */
const formatTokenPrice = (price: number | undefined): string =>
  price === undefined || price < 0 ? '-' : String(price / 1000)

/** The prices of a model that is billed by tokens. */
export const formatTokenPrices = ({ inputPricePer1m, outputPricePer1m }: TokenPrices): string =>
  `输入 ${formatTokenPrice(inputPricePer1m)} · 输出 ${formatTokenPrice(outputPricePer1m)} 能量/千 token`
