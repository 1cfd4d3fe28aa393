/*
 * Shows the products of one category as a grid that loads page by page. Tapping a card opens the
 * product's page, and what the user chooses there comes back to this page, which passes it on to
 * the store. The store's progress line is shown here too, since the payment or cart change then
 * runs while this page is open.
 */
import { pagedHolder } from '@/core/pagedHolder'
import { usePageHolder } from '@/core/router'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { fetchProducts } from '../api'
import { ProductGrid } from '../browse/ProductCard'
import { ProductGridSkeleton } from '../browse/StoreSkeleton'
import type { MicroStore } from '../microStore'
import { BusyLine } from '../pieces/BusyLine'
import { openProduct, useChosenProduct } from '../product/openProduct'
import type { MicroCategory } from '../records/category'
import type { MicroProduct } from '../records/product'
import look from '../storeLook.module.css'
import styles from './CategoryPage.module.css'

interface CategoryPageProps {
  category: MicroCategory
  /** Carries out what the user chooses on a product's page that was opened from here. */
  store: Pick<MicroStore, 'busy' | 'perform'>
}

export function MicroCategoryPage({ category, store }: CategoryPageProps) {
  // `perform` isn't awaited: the page stays usable meanwhile, and `BusyLine` shows the progress.
  useChosenProduct((chosen) => void store.perform(chosen))
  const list = usePageHolder(() =>
    pagedHolder({
      // The category's code goes with each page request, so further pages stay within the
      // category.
      load: (page: number) => fetchProducts(page, category.code),
      keyOf: ({ id }: MicroProduct) => id,
    }),
  )
  return (
    <PageFrame
      title={category.name}
      subtitle="全部商品"
      onRefresh={list.refresh}
      className={look.store}
      testId="micro-category"
    >
      <BusyLine busy={store.busy} />
      <div className={styles.body}>
        <PagedList
          list={list}
          loading={<ProductGridSkeleton />}
          empty={
            <EmptyStateView icon="category" title="这个分类还没有商品" message="换个分类逛逛，说不定有别的好东西。" />
          }
        >
          {(products) => <ProductGrid products={products} onOpen={openProduct} />}
        </PagedList>
      </div>
    </PageFrame>
  )
}
