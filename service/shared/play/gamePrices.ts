import { refuse } from '../../http/answers'
import type { Person } from '../../world/records'

/** Energy for one game, by the key that the app's game centre reads. */
export const GAME_PRICES = { turtleSoup: 100, undercover: 100, davinci: 60, landlord: 50 } as const

const BILLS: Record<keyof typeof GAME_PRICES, string> = {
  turtleSoup: '海龟汤开局',
  undercover: '谁是卧底开局',
  davinci: '达芬奇密码开局',
  landlord: '斗地主开局',
}

/** Takes the price when a game begins. Refuses the request if it is higher than the user has accepted. */
export function payForGame({ purse }: Person, game: keyof typeof GAME_PRICES, maxAcceptedCost: number) {
  const price = GAME_PRICES[game]
  if (price > maxAcceptedCost) throw refuse(409, '价格已更新，请刷新后重试')
  purse.pay('energy', price, BILLS[game])
}
