/*
 * Draws the cart as a list of lines and, as a separate component, the bar with the total and the
 * checkout button. Both read the same holders of the cart, so a tick or a quantity changed in a
 * line also changes the bar. Lines keep no state of their own: taps call the cart's methods, and
 * the new values come back through its holders. Both also get quantities from the same function,
 * so a line and the total can't disagree.
 */
import { useHolder } from '@/core/holders'
import { IconButton, PrimaryButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { EmptyStateView } from '@/ui/states'
import { QuantityStepper } from '../pieces/controls'
import { ProductPicture } from '../pieces/ProductPicture'
import { isReportedOffline, isSelectable, isSoldOut, type MicroProduct, remainingStock } from '../records/product'
import styles from './CartTab.module.css'
import { type Cart, MOST_TICKED, piecesOf, tickable } from './cart'

/** The highest quantity here if the stock is unlimited. */
const MOST_PIECES = 20

/**
 * Used only for lines that can't be selected, so the last case covers whatever the first two
 * don't. The order matters: a product that is both sold out and reported reads "已售罄".
 */
const whyNot = (product: MicroProduct) =>
  isSoldOut(product) ? '已售罄' : isReportedOffline(product) ? '举报下架' : '已下架'

interface CartLineProps {
  product: MicroProduct
  /**
   * Already limited to what is left, so it can be lower than the quantity in the cart: with 5 in
   * the cart and 3 left, it is 3.
   */
  pieces: number
  isTicked: boolean
  cart: Cart
  onOpen: (product: MicroProduct) => void
}

function CartLine({ product, pieces, isTicked, cart, onOpen }: CartLineProps) {
  // A line that can't be bought loses its tick button and stepper, but can still be opened and
  // removed.
  const canBuy = isSelectable(product)
  // Undefined if the stock is unlimited: then there is no hint, and the stepper ends at
  // `MOST_PIECES`. With 3 left, the hint appears at 3 pieces, where the stepper also ends, but not
  // at 2.
  const left = remainingStock(product)
  const open = () => onOpen(product)
  return (
    <li className={styles.line} data-ticked={isTicked || undefined} data-testid={`micro-cart-${product.id}`}>
      <IconButton
        icon={isTicked ? 'check_circle' : 'radio_button_unchecked'}
        size={21}
        color={isTicked ? 'var(--accent)' : 'var(--text-dim)'}
        label={isTicked ? '取消选择' : '选择商品'}
        onTap={canBuy ? () => cart.toggle(product) : undefined}
      />
      <Tappable className={styles.picture} label={product.name} onTap={open}>
        <ProductPicture src={product.imageUrl} small />
      </Tappable>
      <div className={styles.words}>
        <Tappable className={styles.name} onTap={open}>
          <strong>{product.name}</strong>
          <small>
            {canBuy && left !== undefined && pieces >= left && <em>仅剩 {left} 件 · </em>}
            {product.sellerName}
          </small>
        </Tappable>
        <div className={styles.price}>
          <Icon name="toll" size={14} />
          <b>{product.priceCoins}</b>
          {canBuy ? (
            <QuantityStepper
              small
              value={pieces}
              max={left ?? MOST_PIECES}
              onChange={(value) => cart.setPieces(product, value)}
            />
          ) : (
            <em>{whyNot(product)}</em>
          )}
        </div>
      </div>
      <span className={styles.remove}>
        <IconButton
          icon="delete_outline"
          size={19}
          color="var(--text-dim)"
          label="移出购物车"
          onTap={() => void cart.remove(product)}
        />
      </span>
    </li>
  )
}

interface CartTabProps {
  cart: Cart
  onOpen: (product: MicroProduct) => void
  onBrowse: () => void
}

export function CartTab({ cart, onOpen, onBrowse }: CartTabProps) {
  const ticked = useHolder(cart.ticked)
  // Quantities still being sent take precedence over those of the loaded lines, so the stepper
  // follows a tap before the service has answered.
  const changing = useHolder(cart.changing)
  return (
    <PagedList
      list={cart.lines}
      end=""
      empty={
        <EmptyStateView
          icon="shopping_cart_outlined"
          title="购物车还是空的"
          message="看到喜欢的就先放进来，结算时可以一起买。"
        >
          <PrimaryButton label="去逛逛" height={40} glow={false} onTap={onBrowse} />
        </EmptyStateView>
      }
    >
      {(lines) => (
        <>
          <header className={styles.header}>
            <h2>购物车</h2>
            <small>
              {lines.length} 件 · 单次最多结算 {MOST_TICKED} 件
            </small>
          </header>
          <ul className={styles.lines}>
            {lines.map((product) => (
              <CartLine
                key={product.id}
                product={product}
                pieces={piecesOf(product, changing)}
                isTicked={ticked.has(product.id)}
                cart={cart}
                onOpen={onOpen}
              />
            ))}
          </ul>
        </>
      )}
    </PagedList>
  )
}

/** Shown above the tabs while the cart has products. */
export function CartCheckoutBar({ cart, onCheckout }: { cart: Cart; onCheckout: () => void }) {
  // All holders are read before the early return below, because React needs the same hooks in the
  // same order on each render, also when the cart becomes empty.
  const { items } = useHolder(cart.lines.state)
  const ticked = useHolder(cart.ticked)
  const changing = useHolder(cart.changing)
  if (items.length === 0) return null
  // The same ids that `cart.toggleAll` ticks, so the icon tells what a tap will do. With 25
  // buyable lines, ticking the first 20 is enough for the full icon. The check of the length is
  // needed because `every` is true for an empty list.
  const all = tickable(items)
  const hasAll = all.length > 0 && all.every((id) => ticked.has(id))
  // Two pieces at 30 coins and one at 10 make 70. Quantities that aren't confirmed yet count too,
  // as they do in `cart.chosen`.
  const total = items
    .filter(({ id }) => ticked.has(id))
    .reduce((sum, line) => sum + line.priceCoins * piecesOf(line, changing), 0)
  return (
    <div className={styles.bar}>
      <Tappable className={styles.all} onTap={cart.toggleAll} testId="micro-cart-all">
        <Icon
          name={hasAll ? 'check_circle' : 'radio_button_unchecked'}
          size={21}
          color={hasAll ? 'var(--accent)' : 'var(--text-dim)'}
        />
        全选
      </Tappable>
      <p className={styles.total}>
        <strong>{total} 虚拟币</strong>
        <small>已选 {ticked.size} 件</small>
      </p>
      <div className={styles.checkout}>
        <PrimaryButton
          label="结算"
          height={42}
          glow={false}
          onTap={ticked.size > 0 ? onCheckout : undefined}
          testId="micro-cart-checkout"
        />
      </div>
    </div>
  )
}
