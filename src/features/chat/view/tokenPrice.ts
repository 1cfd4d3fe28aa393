/** A price of tokens, which the service counts in thousandths: 1500 → "1.5". */
export const formatTokenPrice = (price: number | undefined): string =>
  price === undefined || price < 0 ? '-' : String(price / 1000)
