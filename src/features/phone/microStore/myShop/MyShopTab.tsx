/*
 * Draws the seller's side of the store from the loaded home. Without an active seller it offers to
 * open a shop, otherwise it shows a header with the shop's facts above the user's own products.
 * The components keep no state: a tap calls a method of `shop`, and the result becomes visible
 * when a new `home` is passed in. The promises of those calls are dropped here, so nothing in the
 * layout waits for an action to end.
 */
import type { CSSProperties } from 'react'
import { GradientActionButton, IconButton, PrimaryButton, Tappable, TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { EmptyStateView } from '@/ui/states'
import { ProductPicture } from '../pieces/ProductPicture'
import { isActiveSeller, type MicroSellerProfile, type MicroStoreHome } from '../records/home'
import { isCode, isOnSale, type MicroProduct, productState } from '../records/product'
import styles from './MyShopTab.module.css'
import type { MyShop } from './myShop'

interface ShopProps {
  shop: MyShop
}

/**
 * The button stays active even if the balance is below the fee, because `shop.open()` handles that
 * case. With a fee of 500 and a balance of 260 it says that coins are missing and asks for no
 * confirmation.
 */
const ShopEntryCard = ({ shop, home }: ShopProps & { home: MicroStoreHome }) => (
  <section className={styles.entry} data-testid="micro-shop-entry">
    <span className={styles.emblem}>
      <Icon name="storefront" size={32} />
    </span>
    <h2>开设你的微聊小店</h2>
    <p className={styles.fee}>
      <strong>{home.entryFeeCopperCoins}</strong> 铜币
    </p>
    <p className={styles.small}>一次性入驻金 · 当前铜币 {home.copperBalance}</p>
    <ul>
      <li>
        <Icon name="verified_outlined" size={17} />
        支付后可长期发布、编辑和管理商品，入驻金不退还
      </li>
      <li>
        <Icon name="toll" size={17} />
        入驻使用铜币；商品定价、购买和销售收益使用微聊虚拟币
      </li>
    </ul>
    <GradientActionButton label="支付入驻金" icon="payments_outlined" height={46} onTap={() => void shop.open()} />
  </section>
)

function MyShopHeader({ shop, seller }: ShopProps & { seller: MicroSellerProfile }) {
  // Trimmed first, so that an intro of nothing but spaces leaves no empty paragraph.
  const intro = seller.shopIntro.trim()
  return (
    <section className={styles.header}>
      <div className={styles.title}>
        <h2>{seller.shopName.trim() || '我的微聊小店'}</h2>
        <IconButton
          icon="edit_outlined"
          size={18}
          color="var(--accent)"
          label="编辑店铺资料"
          onTap={() => void shop.editProfile(seller)}
        />
      </div>
      {intro && <p className={styles.intro}>{intro}</p>}
      <p className={styles.small}>
        {seller.productCount} 件商品 · 售出 {seller.totalSalesCoins} 币
      </p>
      <div className={styles.actions}>
        <Tappable className={styles.sales} onTap={() => void shop.showSales()} testId="micro-shop-sales">
          查看销售记录
          <Icon name="chevron_right" size={16} />
        </Tappable>
        <TextButton
          filled
          label="发布商品"
          icon="add"
          onTap={() => void shop.editProduct()}
          testId="micro-shop-publish"
        />
      </div>
    </section>
  )
}

/**
 * Editing is offered in every state. Delisting needs a product on sale and relisting needs the
 * status OFFLINE, so a product in neither state has the edit button only. An undefined stock means
 * unlimited, while a stock of 0 is shown as a number.
 */
function MyProductRow({ shop, product }: ShopProps & { product: MicroProduct }) {
  // The tone reaches the stylesheet as the custom property `--tone`. The cast is needed because
  // CSSProperties doesn't know custom properties.
  const { label, tone } = productState(product)
  const reason = product.reviewReason.trim()
  return (
    <li className={styles.row} data-testid={`micro-mine-${product.id}`}>
      <span className={styles.picture}>
        <ProductPicture src={product.imageUrl} small />
      </span>
      <div className={styles.words}>
        <p className={styles.name}>
          <strong>{product.name}</strong>
          <em style={{ '--tone': tone } as CSSProperties}>{label}</em>
        </p>
        <p className={styles.small}>
          {product.priceCoins} 币 · 已售 {product.soldCount} ·{' '}
          {product.stock === undefined ? '不限量' : `库存 ${product.stock}`}
        </p>
        {reason && <p className={styles.reason}>{reason}</p>}
      </div>
      <IconButton
        icon="edit_outlined"
        size={20}
        color="var(--accent)"
        label="编辑商品"
        onTap={() => void shop.editProduct(product)}
      />
      {isOnSale(product) && (
        <IconButton
          icon="remove_shopping_cart"
          size={20}
          color="var(--error)"
          label="下架商品"
          onTap={() => void shop.delist(product)}
        />
      )}
      {isCode(product.status, 'OFFLINE') && (
        <IconButton
          icon="publish"
          size={20}
          color="var(--paid)"
          label="重新上架"
          onTap={() => void shop.relist(product)}
        />
      )}
    </li>
  )
}

export function MyShopTab({ shop, home }: ShopProps & { home: MicroStoreHome }) {
  const { seller, myProducts } = home
  // The check for `seller` also narrows its type for the header below. A seller record alone isn't
  // enough: one that isn't active gets the entry card too.
  if (!seller || !isActiveSeller(home)) return <ShopEntryCard shop={shop} home={home} />
  return (
    <>
      <MyShopHeader shop={shop} seller={seller} />
      {myProducts.length > 0 ? (
        <ul className={styles.rows}>
          {myProducts.map((product) => (
            <MyProductRow key={product.id} shop={shop} product={product} />
          ))}
        </ul>
      ) : (
        <EmptyStateView
          icon="inventory_2_outlined"
          title="小店还没有商品"
          message="发布第一件商品，让澜汀里的其他人也能买到。"
        >
          <PrimaryButton label="发布第一件商品" height={40} glow={false} onTap={() => void shop.editProduct()} />
        </EmptyStateView>
      )}
    </>
  )
}
