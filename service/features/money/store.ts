/*
 * Sells a fixed list of digital goods for copper. A purchase checks the product, the target and
 * the limits, takes the coins, counts the sale and then lets `give` hand over the goods. What was
 * bought ends up in different places: the chat pass on the user, heat on the agent, voice seconds
 * and energy in the purse. Only the daily sales are counted here, in `sold`.
 */
import { chinaDay, writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import type { Agent, Person } from '../../world/records'

interface Product {
  id: string
  productType: string
  name: string
  description?: string
  priceCoins: number
  grantSeconds?: number
  /**
   * Purchases per user and day; without it, the product isn't limited.
   */
  dailyLimit?: number
  accentColor?: string
  badge?: string
}

/**
 * In seconds, like `grantSeconds`. `give` converts to milliseconds.
 */
const HOUR = 3600
const PRODUCTS: readonly Product[] = [
  {
    id: 'chat-pass-1d',
    productType: 'CHAT_PASS',
    name: '一日畅聊卡',
    priceCoins: 180,
    grantSeconds: 24 * HOUR,
    dailyLimit: 20,
    accentColor: '#F2C66D',
    badge: '推荐',
  },
  {
    id: 'voice-10m',
    productType: 'VOICE_CARD',
    name: '10 分钟语音卡',
    priceCoins: 100,
    grantSeconds: 600,
    accentColor: '#8C7BFF',
  },
  {
    id: 'voice-30m',
    productType: 'VOICE_CARD',
    name: '30 分钟语音卡',
    priceCoins: 240,
    grantSeconds: 1800,
    accentColor: '#B3A8FF',
    badge: '更划算',
  },
  {
    id: 'heat-2h',
    productType: 'HEAT_CARD',
    name: '热度卡 · 2 小时',
    priceCoins: 120,
    grantSeconds: 2 * HOUR,
    accentColor: '#FF9F4A',
  },
  {
    id: 'energy-500',
    productType: 'ENERGY_PACK',
    name: '能量补给包',
    description: '立即到账 500 能量',
    priceCoins: 450,
    dailyLimit: 1,
    accentColor: '#5ED3AE',
  },
]

/** Digital goods, which users buy with copper coins. */
export default function addStore({ get, post, state, now }: Service) {
  const once = answerOnce()
  const sold = new Map<string, number>()
  const today = () => chinaDay(now())
  // The day is part of the key, so each count starts at zero on a new day in China without being
  // reset.
  const soldKey = (user: Person, product: Product) => `${user.id} ${product.id} ${today()}`

  const describeWallet = (user: Person) => {
    // 0 stands for never bought and is shown as null. A pass that has run out keeps its date but
    // isn't active.
    const expiry = user.chatPassUntil ?? 0
    return {
      coinBalance: user.purse.copper,
      energyBalance: user.purse.energy,
      remainingVoiceSeconds: user.purse.voice,
      chatPassExpiresAt: expiry ? writeChinaTime(expiry) : null,
      chatPassActive: expiry > now(),
    }
  }
  // `remainingToday` stays undefined for products without a limit. The energy pack goes from 1 to
  // 0 with its first sale of the day.
  const describeProduct = (user: Person, product: Product) => ({
    ...product,
    remainingToday: product.dailyLimit && product.dailyLimit - (sold.get(soldKey(user, product)) ?? 0),
    sortOrder: PRODUCTS.indexOf(product),
  })

  get('/store/products', ({ user }) => PRODUCTS.map((product) => describeProduct(user, product)))
  get('/store/wallet', ({ user }) => describeWallet(user))
  get('/store/heat-boosts', ({ user }) =>
    [...state.agents.values()].flatMap(({ id, authorId, heatedUntil }) =>
      heatedUntil && authorId === user.id ? [{ model_id: id, end_at: writeChinaTime(heatedUntil) }] : [],
    ),
  )

  const give = (user: Person, { productType, name, grantSeconds = 0 }: Product, agent?: Agent) => {
    // Adds to time that is still running, or starts from now if it has run out. A two-hour card on
    // an agent with 30 minutes left gives two and a half hours.
    const later = (since: number | undefined) => Math.max(since ?? 0, now()) + grantSeconds * 1000
    // Starts from now, because a purchase is refused while an earlier pass is active.
    if (productType === 'CHAT_PASS') user.chatPassUntil = later(undefined)
    // The purchase passes an agent only for heat cards, so other goods don't reach this.
    if (agent) agent.heatedUntil = later(agent.heatedUntil)
    if (productType === 'VOICE_CARD') user.purse.book('voice', grantSeconds, '购买语音卡')
    // The amount is fixed here and also written in the product's description; the two must be
    // changed together.
    if (productType === 'ENERGY_PACK') user.purse.book('energy', 500, `购买「${name}」`)
  }

  const body = { productId: 'text', requestId: 'text', targetModelId: 'id?' } as const
  post('/store/purchase', { body }, ({ user, body: { productId, requestId, targetModelId } }) => {
    const product = PRODUCTS.find(({ id }) => id === productId)
    if (!product) throw refuse(404, '商品已下架')
    // The checks are inside the callback on purpose: after a chat pass is bought, a repeat of the
    // same request would otherwise be refused because the pass is now active.
    once(user, requestId, () => {
      const agent = product.productType === 'HEAT_CARD' ? state.agents.get(targetModelId ?? '') : undefined
      // An unknown or missing agent has no `authorId` to match and is refused in the same way as
      // someone else's.
      if (product.productType === 'HEAT_CARD' && agent?.authorId !== user.id) throw refuse(400, '请选择自己的智能体')
      if (product.productType === 'CHAT_PASS' && (user.chatPassUntil ?? 0) > now())
        throw refuse(40902, '畅聊卡仍在生效中')
      // Compares with exactly 0, so the undefined of unlimited products passes.
      if (describeProduct(user, product).remainingToday === 0) throw refuse(40902, '今日已售罄，明日再来')
      // The last step that may refuse. If it throws, the sale isn't counted and nothing is given.
      user.purse.pay('copper', product.priceCoins, `购买「${product.name}」`)
      sold.set(soldKey(user, product), (sold.get(soldKey(user, product)) ?? 0) + 1)
      give(user, product, agent)
    })
    // Built after the purchase, so that the balance and `remainingToday` include it.
    return { wallet: describeWallet(user), product: describeProduct(user, product) }
  })
}
