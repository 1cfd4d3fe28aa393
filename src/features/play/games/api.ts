import { apiGet, askObject } from '@/core/api'
import { readInt } from '@/core/json'

/** What one game costs in energy, by the game's key. */
export type GamePrices = Readonly<Record<string, number>>

export async function loadGamePrices(): Promise<GamePrices> {
  const prices = await askObject('游戏价格加载失败', apiGet('/deziv/games/pricing'))
  return Object.fromEntries(Object.entries(prices).map(([game, price]) => [game, readPrice(price)]))
}

/** Only a whole number is a price; 12.5 is none. */
const readPrice = (price: unknown) => (Number.isInteger(Number(price)) ? readInt(price) : 0)
