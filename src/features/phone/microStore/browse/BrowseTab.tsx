/*
 * Draws the tab for browsing the store from a loaded home: the wallet's balance, a strip of
 * categories and the products. The products come from the home's sections if there are any;
 * otherwise the paged list of all products takes their place and loads from store.products. Taps
 * on the wallet and the categories go up to the main page through callbacks, while products are
 * opened here directly and peeked at through the store.
 */
import type { CSSProperties } from 'react'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { SectionHeading } from '@/ui/SectionHeading'
import { EmptyStateView } from '@/ui/states'
import { groupThousands } from '@/ui/text/groupThousands'
import type { MicroStore } from '../microStore'
import { openProduct } from '../product/openProduct'
import { categoryLook, defaultCategories, type MicroCategory } from '../records/category'
import { filledSections, type MicroStoreHome } from '../records/home'
import styles from './BrowseTab.module.css'
import { ProductGrid } from './ProductCard'

/**
 * Hands the category's accent colour to the stylesheet as a custom property. The cast is needed
 * because CSSProperties doesn't know names such as --tone.
 */
const toneOf = (category: MicroCategory) => ({ '--tone': categoryLook(category).accent }) as CSSProperties

const StoreWalletCard = ({ balance, onTap }: { balance: number; onTap: () => void }) => (
  <Tappable className={styles.wallet} onTap={onTap} testId="micro-store-wallet">
    <span className={styles.coin}>
      <Icon name="toll" size={22} />
    </span>
    <span className={styles.balance}>
      <strong>{groupThousands(balance)}</strong>
      <small>微聊虚拟币</small>
    </span>
    <span className={styles.link}>
      查看明细
      <Icon name="chevron_right" size={16} />
    </span>
  </Tappable>
)

interface CategoryProps {
  onOpen: (category: MicroCategory) => void
}

/**
 * The code serves as key and as part of the test id, so it must be unique within the strip; the
 * name is only shown.
 */
const CategoryStrip = ({ categories, onOpen }: CategoryProps & { categories: readonly MicroCategory[] }) => (
  <nav className={styles.strip} aria-label="商品分类">
    {categories.map((category) => (
      <Tappable
        key={category.code}
        className={styles.category}
        style={toneOf(category)}
        onTap={() => onOpen(category)}
        testId={`micro-category-${category.code}`}
      >
        <span>
          <Icon name={categoryLook(category).icon} size={22} />
        </span>
        <small>{category.name}</small>
      </Tappable>
    ))}
  </nav>
)

/**
 * hasMore changes nothing but the wording. The link opens the category in both cases, and its
 * label names the category, because several links with the same text would sound alike in a screen
 * reader.
 */
const CategorySectionHeader = ({
  category,
  hasMore,
  onOpen,
}: CategoryProps & { category: MicroCategory; hasMore: boolean }) => (
  <header className={styles.heading} style={toneOf(category)}>
    <h2>{category.name}</h2>
    <Tappable className={styles.more} label={`${category.name} 更多`} onTap={() => onOpen(category)}>
      {hasMore ? '更多' : '查看全部'}
      <Icon name="chevron_right" size={16} />
    </Tappable>
  </header>
)

interface BrowseTabProps {
  store: MicroStore
  home: MicroStoreHome
  onCategory: (category: MicroCategory) => void
  onWallet: () => void
}

export function BrowseTab({ store, home, onCategory, onWallet }: BrowseTabProps) {
  // Decides between the two layouts: one section is enough to keep the paged list from being
  // rendered at all.
  const sections = filledSections(home)
  // The built-in categories step in only if the home brings none. They are never mixed with the
  // service's own.
  const categories = home.categories.length > 0 ? home.categories : defaultCategories
  return (
    <>
      <StoreWalletCard balance={home.wallet.coinBalance} onTap={onWallet} />
      <CategoryStrip categories={categories} onOpen={onCategory} />
      {sections.map(({ category, products, hasMore }) => (
        <section key={category.code} className={styles.section}>
          <CategorySectionHeader category={category} hasMore={hasMore} onOpen={onCategory} />
          <ProductGrid products={products} onOpen={openProduct} onPeek={store.peekAt} />
        </section>
      ))}
      {sections.length === 0 && (
        <PagedList
          list={store.products}
          failedText="加载更多商品失败，点击重试"
          empty={
            <EmptyStateView
              icon="storefront"
              title="货架还空着"
              message="还没有玩家发布商品。过一会儿再来看看，或者自己开一家小店。"
            />
          }
        >
          {(products) => (
            <section className={styles.section}>
              <SectionHeading title="全部好物" />
              <ProductGrid products={products} onOpen={openProduct} onPeek={store.peekAt} />
            </section>
          )}
        </PagedList>
      )}
    </>
  )
}
