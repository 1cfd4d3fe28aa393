/*
 * Shows a seller's shop: a card about the shop, the number of products on sale and a paged grid of
 * them. `createShop` makes two holders, one for the shop and one for the product list, and the
 * same request fills both. The page watches both, and `draw` picks what to show mainly by whether
 * a shop has arrived, so content that was loaded once stays visible when a later load fails. The
 * retry button, the banner and the frame's refresh all use `products.refresh`.
 */
import { apiErrorTextOr } from '@/core/api'
import { stateHolder, useHolder } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { usePageHolder } from '@/core/router'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { Icon } from '@/ui/Icon'
import { CircularAvatar } from '@/ui/media/CircularAvatar'
import { PagedListFooter, RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import { fetchShop } from '../api'
import { ProductGrid } from '../browse/ProductCard'
import { ProductGridSkeleton } from '../browse/StoreSkeleton'
import { ProductTagChip } from '../pieces/pieces'
import { openProduct, useHandingOn } from '../product/openProduct'
import type { MicroProduct } from '../records/product'
import { isKeptByAgent, type MicroShop, shopAgeText, shopKind, shopTitle } from '../records/shop'
import look from '../storeLook.module.css'
import styles from './ShopPage.module.css'

/** The service sends the shop with every page of products; the first page's is used. */
function createShop(sellerId: string) {
  const shop = stateHolder<MicroShop | undefined>(undefined)
  const products = pagedHolder({
    async load(page: number) {
      const found = await fetchShop(sellerId, page)
      // Pages count from 0. A later page only adds products, so the card and the title keep the
      // figures from the last time page 0 was loaded.
      if (page === 0) shop.set(found)
      return { items: found.products, hasMore: found.hasMore }
    },
    keyOf: ({ id }: MicroProduct) => id,
  })
  // Not awaited, because the holders have to be returned at once. The page follows the loading and
  // any failure through `products.state`.
  void products.ensure()
  return { shop, products }
}

const ShopStat = ({ value, caption }: { value: string | number; caption: string }) => (
  <div>
    <dd>{value}</dd>
    <dt>{caption}</dt>
  </div>
)

function ShopCard({ shop }: { shop: MicroShop }) {
  // `false` is turned into `undefined` below so that React leaves `data-agent` out. It would write
  // `false` as the text "false", and a style rule for the bare attribute would still match.
  const isAgent = isKeptByAgent(shop)
  // `intro` belongs to the kind of shop and stands in only when the shop has no intro of its own.
  // Without a `chip`, the title stands alone.
  const { chip, intro } = shopKind(shop)
  return (
    <section className={styles.card} data-agent={isAgent || undefined}>
      <div className={styles.head}>
        <span className={styles.avatar}>
          <CircularAvatar picture={shop.sellerAvatarUrl} radius={27} />
        </span>
        <div className={styles.words}>
          <h2>
            <span>{shopTitle(shop)}</span>
            {chip && (
              <ProductTagChip
                label={chip}
                color={isAgent ? 'var(--accent)' : 'var(--price)'}
                icon={isAgent ? 'auto_awesome' : 'verified_outlined'}
              />
            )}
          </h2>
          <p>{shop.shopIntro || intro}</p>
        </div>
      </div>
      <dl className={styles.stats}>
        <ShopStat value={shop.productCount} caption="在售商品" />
        <ShopStat value={shop.totalSold} caption="累计售出" />
        {shop.openedAt && <ShopStat value={shopAgeText(shop.openedAt)} caption="开店时间" />}
      </dl>
      {isAgent && (
        <p className={styles.promise}>
          <Icon name="chat_bubble_outline" size={14} />
          在这里买东西，TA 本人会回应你
        </p>
      )}
    </section>
  )
}

/** Closes with what the user wants to do with one of the products. */
export default function MicroShopPage({ sellerId, sellerName }: { sellerId: string; sellerName?: string }) {
  useHandingOn()
  const { shop, products } = usePageHolder(() => createShop(sellerId))
  const { items, loading, error } = useHolder(products.state)
  const found = useHolder(shop)
  const refresh = () => void products.refresh()
  const draw = () => {
    // Without a shop there are two cases: a skeleton during loading, otherwise the error view with
    // a general text to fall back on. With a shop, an error only adds a banner above the content.
    if (!found)
      return loading ? (
        <>
          <SkeletonBox height={108} cornerRadius={12} />
          <ProductGridSkeleton />
        </>
      ) : (
        <LoadErrorView
          title="这家小店打不开"
          message={apiErrorTextOr(error, '店铺可能还没有上架任何商品')}
          retryLabel="重试"
          onRetry={refresh}
        />
      )
    // The heading shows the service's count, not the length of the list: with 45 products on sale
    // and 20 of them loaded, it says 45. The choice between grid and empty view depends on the
    // loaded items instead.
    return (
      <>
        {Boolean(error) && !loading && <RefreshFailedBanner onRetry={refresh} />}
        <ShopCard shop={found} />
        <header className={styles.heading}>
          <h2>全部商品</h2>
          <span>{found.productCount} 件在售</span>
        </header>
        {items.length > 0 ? (
          <div>
            <ProductGrid products={items} place="shop" onOpen={openProduct} />
            <PagedListFooter list={products} />
          </div>
        ) : (
          <EmptyStateView icon="storefront" title="这家小店还没有上架商品" message="过段时间再来看看吧。" />
        )}
      </>
    )
  }
  // The name that the opener passed serves as the title only during loading. If the first load
  // fails, the title becomes the general one, even if `sellerName` is known.
  return (
    <PageFrame
      title={found ? shopTitle(found) : (loading && sellerName) || '店铺'}
      onRefresh={products.refresh}
      className={look.store}
      testId="micro-shop"
    >
      <div className={styles.body}>{draw()}</div>
    </PageFrame>
  )
}
