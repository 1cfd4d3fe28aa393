import type { Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import { usePageHolder } from '@/core/router'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { fetchProducts } from '../api'
import { ProductGrid } from '../browse/ProductCard'
import { ProductGridSkeleton } from '../browse/StoreSkeleton'
import { BusyLine } from '../pieces/BusyLine'
import type { MicroCategory } from '../records/category'
import type { MicroProduct } from '../records/product'
import look from '../storeLook.module.css'
import styles from './CategoryPage.module.css'

interface CategoryPageProps {
  category: MicroCategory
  /** Whether the store is at it. */
  busy: Watchable<boolean>
  /** What is chosen on a product's page is done by the store, over this page. */
  onOpen: (product: MicroProduct) => void
}

export function MicroCategoryPage({ category, busy, onOpen }: CategoryPageProps) {
  const list = usePageHolder(() =>
    pagedHolder({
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
      <BusyLine busy={busy} />
      <div className={styles.body}>
        <PagedList
          list={list}
          loading={<ProductGridSkeleton />}
          empty={
            <EmptyStateView icon="category" title="这个分类还没有商品" message="换个分类逛逛，说不定有别的好东西。" />
          }
        >
          {(products) => <ProductGrid products={products} onOpen={onOpen} />}
        </PagedList>
      </div>
    </PageFrame>
  )
}
