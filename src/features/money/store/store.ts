import { apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { poller } from '@/core/appLife'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { type Page, rememberUserPage } from '@/core/router'
import { serviceTime } from '@/core/signing'
import { haptic } from '@/platform/phone'
import { energyOverview, followBalances } from '@/shared/energy'
import { changeSurely, forSameUser, isRefusal, outboxFor } from '@/shared/outbox'
import { rechargeStatus } from '@/shared/recharge'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchStoreProducts, fetchStoreWallet, purchaseProduct } from './api'
import {
  heatHours,
  isChatPassActive,
  isSoldOut,
  minutesOf,
  passExpiryText,
  type StoreProduct,
  type StoreWallet,
} from './records'

export interface HeatTarget {
  readonly agentId: string
  readonly agentName: string
}

export interface StoreDialogs {
  chooseHeatTarget(hours: number): Promise<HeatTarget | undefined>
  confirmPurchase(product: StoreProduct, coins: number, target: HeatTarget | undefined): Promise<boolean>
  /** Returns true if the user has left to get more coins. */
  showShortage(message: string): Promise<boolean>
  /** Returns true if the user has opened the recharge page. */
  openRecharge(): Promise<boolean>
}

interface StoreContent {
  readonly products: readonly StoreProduct[]
  readonly wallet: StoreWallet
}

const purchases = outboxFor('store purchase', { endsWithRefusal: true })

/**
 * Ids of the products that are being bought. Purchases continue after the store is closed, and the next visit shows
 * them.
 */
const buying = perUser(() => stateHolder<ReadonlySet<string>>(new Set()))

function describeArrival(product: StoreProduct, wallet: StoreWallet | undefined, target: HeatTarget | undefined) {
  if (target) return `「${target.agentName}」开始加热 ${heatHours(product)} 小时，几分钟内就会出现在更多人的推荐里`
  if (product.productType === 'CHAT_PASS')
    return wallet?.chatPassExpiresAt
      ? `一日畅聊卡已生效，${passExpiryText(wallet.chatPassExpiresAt)}；适用聊天免能量`
      : '一日畅聊卡已生效，适用聊天免能量'
  return product.productType === 'VOICE_CARD' ? `已到账 ${minutesOf(product)} 分钟语音时长` : '购买成功，已到账'
}

export function createStore(page: Pick<Page, 'alive' | 'onClose'>, dialogs: StoreDialogs) {
  const content = asyncHolder<StoreContent>(async () => {
    const [products, wallet] = await Promise.all([fetchStoreProducts(), fetchStoreWallet()])
    return { products, wallet }
  })
  /** The current time for texts that say how long a pass still works, updated each minute. */
  const now = stateHolder(serviceTime())
  content.state.watch(() => now.set(serviceTime()))
  const load = () => {
    void rechargeStatus.refresh()
    return content.refresh()
  }

  poller(page, {
    every: 60_000,
    followApp: true,
    when: () => content.state.get().value?.wallet.chatPassActive === true,
    tick() {
      const expiry = content.state.get().value?.wallet.chatPassExpiresAt
      now.set(serviceTime())
      if (expiry && expiry.getTime() <= serviceTime()) void load()
    },
  }).start()

  // meanwhile sold-out products may also be available again
  const readBalances = () => {
    const wallet = content.state.get().value?.wallet
    return { energy: wallet?.energyBalance, coins: wallet?.coinBalance }
  }
  followBalances(page, readBalances, content.renewQuietly)

  const countMissing = ({ priceCoins }: StoreProduct) => {
    const { value } = content.state.get()
    return value ? priceCoins - value.wallet.coinBalance : 0
  }

  /** Returns whether the product can be bought now. If not, tells the user why. */
  async function canBuy(product: StoreProduct): Promise<boolean> {
    // the balance may be out of date: load it again before saying that there are too few coins
    const isThere = rememberUserPage()
    if (countMissing(product) > 0) await content.refresh()
    if (!isThere()) return false
    const wallet = content.state.get().value?.wallet
    if (product.productType === 'CHAT_PASS' && wallet && isChatPassActive(wallet)) {
      showToast(`${passExpiryText(wallet.chatPassExpiresAt)}，到期后才可再次购买`)
      return false
    }
    if (isSoldOut(product)) {
      showToast('今日已售罄，明日再来')
      return false
    }
    const missing = countMissing(product)
    if (missing > 0) await tellShortage(`还差 ${missing} 铜币，充值后即可购买`)
    return missing <= 0
  }

  /** Reloads the balance afterwards, because the old one would refuse the same purchase again. */
  async function tellShortage(message: string) {
    if ((await dialogs.showShortage(message)) && page.alive) void load()
  }

  /** `coins`: the balance before the purchase. */
  async function pay(product: StoreProduct, target: HeatTarget | undefined, coins: number) {
    const targetAgentId = target?.agentId
    // until there is an answer, the same product for the same agent is a repeat
    const draft = { place: product.id, key: targetAgentId ?? '' }
    const isRepeat = purchases.state.get().some(({ place, key }) => place === draft.place && key === draft.key)
    const bought = await forSameUser(
      purchases.send(draft, ({ id }) => purchaseProduct({ productId: product.id, targetAgentId, requestId: id })),
    )
    const isEarlier = isRepeat && (bought.wallet?.coinBalance ?? 0) > coins - product.priceCoins
    const news = isEarlier
      ? `上次的「${product.name}」已经到账，这次没有再扣费`
      : describeArrival(product, bought.wallet, target)
    // the coins are spent, so the user is told on any page, and sees the new balance there
    showToast(news, { long: true })
    void energyOverview.refresh()
    if (!page.alive) return
    const { value: before } = content.state.get()
    if (!bought.wallet || !before) return void load()
    const products = before.products.map((one) => (one.id === product.id ? (bought.product ?? one) : one))
    content.set({ products, wallet: bought.wallet })
  }

  /** Finds out whether a purchase without an answer was carried out, by looking at the balance. */
  async function hasPaid(coinsAfterwards: number): Promise<boolean> {
    await content.refresh()
    const { value, error } = content.state.get()
    if (!value || error) throw error
    return value.wallet.coinBalance <= coinsAfterwards
  }

  const mark = (id: string, isBuying: boolean) =>
    buying.set((before) => new Set([...before].filter((one) => one !== id).concat(isBuying ? id : [])))

  /** The message names the product, because the user may have left the store. */
  function tellOutcome(error: unknown, { name }: StoreProduct) {
    if (isFailureTold(error)) return
    const say = (text: string) => showToast(text, { long: true })
    if (isRefusal(error)) tellFailure(error, '请稍后重试', (reason) => say(`「${name}」没有买成：${reason}`))
    else say(`没有收到「${name}」的购买结果，再买一次不会重复扣费`)
  }

  /** Products whose purchase has begun, from the first tap on, so that a second tap doesn't open another dialog. */
  const asked = new Set<string>()

  async function purchase(product: StoreProduct) {
    if (!(await canBuy(product))) return
    const isHeat = product.productType === 'HEAT_CARD'
    const target = isHeat ? await dialogs.chooseHeatTarget(heatHours(product)) : undefined
    if (!page.alive || (isHeat && !target)) return
    const coins = content.state.get().value?.wallet.coinBalance ?? 0
    if (!(await dialogs.confirmPurchase(product, coins, target)) || !page.alive) return
    haptic('medium')
    mark(product.id, true)
    try {
      await changeSurely(
        () => pay(product, target, coins),
        async () => {
          if (!(await hasPaid(coins - product.priceCoins))) return false
          // sending the same request again costs nothing and returns the lost answer
          await pay(product, target, coins)
          return true
        },
      )
    } catch (error) {
      // after a lost answer, users in the store must also know whether they can safely try again
      if (!page.alive || !isRefusal(error)) return tellOutcome(error, product)
      // the stock, the price or the balance has probably changed
      void content.renewQuietly()
      if (hasCode(error, 40203)) return tellShortage(apiErrorTextOr(error, ''))
      tellFailure(error, '商店加载失败，请稍后重试', showToast)
    } finally {
      mark(product.id, false)
    }
  }

  return {
    content,
    now: now as Watchable<number>,
    buying: buying as Watchable<ReadonlySet<string>>,
    load,

    async purchaseStoreProduct(product: StoreProduct): Promise<void> {
      if (asked.has(product.id) || buying.get().has(product.id)) return
      asked.add(product.id)
      await purchase(product).finally(() => asked.delete(product.id))
    },

    async openRecharge(): Promise<void> {
      if ((await dialogs.openRecharge()) && page.alive) void load()
    },
  }
}

export type Store = ReturnType<typeof createStore>
