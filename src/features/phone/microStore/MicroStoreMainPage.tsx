/*
 * Shows the store's main page: a top bar, one of four tabs and the tab bar. The store object made
 * by openStore holds the state; this component reads the home and the current tab from it and
 * passes its parts to the tabs. Nothing but a skeleton or an error is drawn in the body until the
 * home has loaded once, whichever tab is chosen. Wallet, search and category pages are opened on
 * top, and the data that they may have changed is loaded again afterwards.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder, useLoaded } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { NavigationBar } from '@/ui/NavigationBar'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageRoom } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { LoadErrorView } from '@/ui/states'
import { BrowseTab } from './browse/BrowseTab'
import { StoreSkeleton } from './browse/StoreSkeleton'
import { StoreTopBar } from './browse/StoreTopBar'
import { CartCheckoutBar, CartTab } from './cart/CartTab'
import { MicroCategoryPage } from './category/CategoryPage'
import styles from './MicroStoreMainPage.module.css'
import type { MicroStore } from './microStore'
import { MyShopTab } from './myShop/MyShopTab'
import { openStore } from './openStore'
import { OrdersTab } from './orders/OrdersTab'
import { BusyLine } from './pieces/BusyLine'
import { useChosenProduct } from './product/openProduct'
import type { MicroCategory } from './records/category'
import type { MicroProductActionRequest } from './records/product'
import look from './storeLook.module.css'

interface MicroStoreMainPageProps {
  /** What the user chose on a product's page that was opened directly by its URL. */
  request?: object
}

export default function MicroStoreMainPage({ request }: MicroStoreMainPageProps) {
  const store = usePageHolder((page) => openStore(page, request as MicroProductActionRequest | undefined))
  // Choices that reach the page while it is open take this way into the store, whereas the request
  // prop is handed over when the store is made.
  useChosenProduct((chosen) => void store.perform(chosen))
  const home = useLoaded(store.home)
  const tab = useHolder(store.tab)
  const openWallet = async () => {
    // The order matters: renewing before the awaited push has ended would fetch data that the
    // wallet page could still change.
    await router.push('/simMicroWallet')
    store.renew()
  }
  const search = async () => {
    await router.push('/simMicroSearch')
    void store.home.refresh()
  }
  const openCategory = async (category: MicroCategory) => {
    // The category page gets this page's store instead of making its own, so both work on the same
    // cart and state.
    await router.pushPage(<MicroCategoryPage category={category} store={store} />, {
      look: 'phone',
    })
    void store.home.refresh()
  }
  const browse = () => store.showTab('browse')

  const draw = () => {
    // A missing value means that no load has succeeded yet. Once there is a value, a failed
    // refresh keeps the old content on screen, and the banner further down reports the error.
    if (!home.value)
      return home.loading ? (
        <StoreSkeleton />
      ) : (
        <LoadErrorView
          message={apiErrorTextOr(home.error, '微聊商店暂时无法打开')}
          retryLabel="重试"
          onRetry={() => void store.home.refresh()}
        />
      )
    // The cart and the orders return before the banner for a failed home refresh, because they
    // draw their own lists and not the home.
    if (tab === 'cart') return <CartTab cart={store.cart} onOpen={store.peekAt} onBrowse={browse} />
    if (tab === 'orders')
      return (
        <OrdersTab orders={store.orders} onOpen={(order) => void store.checkout.openOrder(order)} onBrowse={browse} />
      )
    return (
      <>
        {Boolean(home.error) && <RefreshFailedBanner onRetry={() => void store.home.refresh()} />}
        {tab === 'shop' ? (
          <MyShopTab shop={store.myShop} home={home.value} />
        ) : (
          <BrowseTab
            store={store}
            home={home.value}
            onCategory={(category) => void openCategory(category)}
            onWallet={() => void openWallet()}
          />
        )}
      </>
    )
  }
  return (
    <PageRoom className={look.store} testId="micro-store">
      <StoreTopBar onSearch={() => void search()} onWallet={() => void openWallet()} />
      <main className={styles.body}>
        <BusyLine busy={store.busy} />
        {/* the key makes each tab start at the top */}
        <ScrollArea key={tab} className={styles.content} onRefresh={store.refresh} testId="micro-store-shelves">
          {draw()}
        </ScrollArea>
      </main>
      <footer className={styles.footer}>
        {tab === 'cart' && <CartCheckoutBar cart={store.cart} onCheckout={() => void store.checkoutTicked()} />}
        <StoreTabBar store={store} cartCount={home.value?.cartCount ?? 0} />
      </footer>
    </PageRoom>
  )
}

/** Until the cart is loaded, the count on its tab comes from the home. */
function StoreTabBar({ store, cartCount }: { store: MicroStore; cartCount: number }) {
  // Subscribes to the tab and the cart here, so a change in the cart's lines doesn't by itself
  // redraw the whole page.
  const tab = useHolder(store.tab)
  const { items, total } = useHolder(store.cart.lines.state)
  // A known total wins, even if it is 0, which is why ?? is used for it. Without a total, the
  // number of loaded lines counts, and if that is 0, the home's number. With no total, no lines
  // and a cartCount of 3 the badge gets 3; with a total of 0 it gets 0.
  const count = total ?? (items.length || cartCount)
  return (
    <NavigationBar
      items={[
        { value: 'browse', label: '逛商店', icon: 'storefront' },
        { value: 'cart', label: '购物车', icon: 'shopping_cart_outlined', selectedIcon: 'shopping_cart', count },
        { value: 'shop', label: '我的店', icon: 'store_outlined', selectedIcon: 'store' },
        { value: 'orders', label: '已购买', icon: 'receipt_long_outlined', selectedIcon: 'receipt_long' },
      ]}
      value={tab}
      onChange={store.selectTab}
    />
  )
}
