import { useState } from 'react'
import { useHolder, useLoaded } from '@/core/holders'
import { type Page, router, usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showInsufficientCoinsSheet } from '@/shared/coinShortage'
import { rechargeStatus, showRechargeClosedSheet } from '@/shared/recharge'
import { TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { UnloadedView } from '@/ui/UnloadedView'
import { openHeatTargetSheet } from './heatTargets'
import { FeaturedProductCard, ProductCard } from './ProductCards'
import { confirmPurchase } from './PurchaseConfirmSheet'
import { isChatPassActive, productKind, type StoreProduct, type StoreWallet } from './records'
import { StoreAssetsCard } from './StoreAssetsCard'
import styles from './StoreScreen.module.css'
import { ALL, buildStoreCategories, cheapestVoiceMinuteRate, pickFeaturedProduct, sortProducts } from './shelf'
import { createStore, type Store } from './store'

/** Uses the status that the store has already loaded, instead of asking the service again. */
async function openRecharge(): Promise<boolean> {
  const { value: status } = rechargeStatus.state.get()
  if (status?.enabled === false) {
    void rechargeStatus.refresh()
    await showRechargeClosedSheet(status.message)
    return false
  }
  await router.push('/recharge')
  return true
}

const createPageStore = (page: Page) => {
  const store = createStore(page, {
    chooseHeatTarget: openHeatTargetSheet,
    confirmPurchase,
    showShortage: (message) => showInsufficientCoinsSheet(page, message),
    openRecharge,
  })
  void store.load()
  return store
}

export default function StoreScreen() {
  const store = usePageHolder(createPageStore)
  const { value, error } = useLoaded(store.content)
  const isOpen = useHolder(rechargeStatus.state).value?.enabled !== false
  const recharge = () => void store.openRecharge()
  const draw = () => {
    if (value)
      return (
        <div className={styles.page}>
          {Boolean(error) && <RefreshFailedBanner onRetry={() => void store.load()} />}
          <StoreShelf store={store} {...value} onRecharge={recharge} />
        </div>
      )
    return (
      <UnloadedView
        holder={{ state: store.content.state, refresh: store.load }}
        failedText="商店加载失败，请稍后重试"
        icon="storefront_outlined"
        retryLabel="重试"
      />
    )
  }
  return (
    <PageFrame
      title="商店"
      actions={<TextButton label={isOpen ? '充值' : '维护中'} onTap={recharge} />}
      onRefresh={store.load}
    >
      {draw()}
    </PageFrame>
  )
}

interface StoreShelfProps {
  store: Store
  products: readonly StoreProduct[]
  wallet: StoreWallet
  onRecharge: () => void
}

function StoreShelf({ store, products, wallet, onRecharge }: StoreShelfProps) {
  const buying = useHolder(store.buying)
  const now = useHolder(store.now)
  const status = useHolder(rechargeStatus.state).value
  const [wanted, setWanted] = useState(ALL)
  const sorted = sortProducts(products)
  const categories = buildStoreCategories(sorted)
  // `wanted` is kept, because a category that is missing after a reload may come back
  const chosen = categories.some(({ key }) => key === wanted) ? wanted : ALL
  const shown = sorted.filter(({ productType }) => chosen === ALL || productType === chosen)
  const featured = pickFeaturedProduct(sorted)
  const minuteRate = cheapestVoiceMinuteRate(products)
  const hasPass = isChatPassActive(wallet, now)

  const cardFor = (product: StoreProduct) => ({
    product,
    now,
    buying: buying.has(product.id),
    passInUse: product.productType === 'CHAT_PASS' && hasPass,
    passExpiry: wallet.chatPassExpiresAt,
    onBuy: () => void store.purchaseStoreProduct(product),
  })
  return (
    <>
      <StoreAssetsCard wallet={wallet} status={status} now={now} onRecharge={onRecharge} />
      {featured && <FeaturedProductCard {...cardFor(featured)} />}
      <div className={styles.chips} role="toolbar" aria-label="商品分类">
        {categories.map(({ key, label, icon }) => (
          <button
            key={key}
            type="button"
            aria-pressed={key === chosen}
            onClick={() => {
              if (key === chosen) return
              haptic()
              setWanted(key)
            }}
          >
            <Icon name={icon} size={15} />
            {label}
          </button>
        ))}
      </div>
      <header className={styles.heading}>
        <h2>{productKind(chosen).label}</h2>
        <small>{shown.length} 件商品</small>
      </header>
      {shown.length > 0 ? (
        <div className={styles.grid}>
          {shown.map((product) => (
            <ProductCard key={product.id} {...cardFor(product)} minuteRate={minuteRate} />
          ))}
        </div>
      ) : (
        <div className={styles.none}>
          <Icon name="inventory_2_outlined" size={30} />
          当前分类暂无商品
        </div>
      )}
      <p className={styles.end}>
        <Icon name="verified_user" size={14} />
        数字商品购买后即时到账
      </p>
    </>
  )
}
