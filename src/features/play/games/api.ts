import { apiGet, askObject } from '@/core/api'
import { readInt } from '@/core/json'

/** The price of each game in energy, by the game's key. */
export type GamePrices = Readonly<Record<string, number>>

export async function loadGamePrices(): Promise<GamePrices> {
  const prices = await askObject('游戏价格加载失败', apiGet('/deziv/games/pricing'))
  return Object.fromEntries(Object.entries(prices).map(([game, price]) => [game, readPrice(price)]))
}

/** Returns 0 for anything but a whole number. */
const readPrice = (price: unknown) => (Number.isInteger(Number(price)) ? readInt(price) : 0)
