import { PrimaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { showAppSheet } from '@/ui/sheets'
import { CheckoutHintLine } from '../checkout/formPieces'
import { PurchaseActionButton } from '../pieces/controls'
import { StoreSheet } from '../pieces/StoreSheet'
import {
  isReportedOffline,
  isSelectable,
  isSoldOut,
  type MicroProduct,
  type MicroProductAction,
  type MicroProductActionRequest,
  remainingStock,
} from '../records/product'
import styles from './QuickView.module.css'

const whyNot = (product: MicroProduct) =>
  isSoldOut(product) ? '商品已售罄' : isReportedOffline(product) ? '商品因举报已下架' : '商品已下架'

interface QuickViewProps {
  product: MicroProduct
  onClose: (action?: MicroProductAction) => void
}

function ProductQuickViewSheet({ product, onClose }: QuickViewProps) {
  const left = remainingStock(product)
  return (
    <StoreSheet
      size="large"
      picture={product.imageUrl}
      title={product.name}
      details={
        <>
          <p>店主 {product.sellerName}</p>
          <p className={styles.price}>
            <Icon name="toll" size={17} />
            {product.priceCoins} 虚拟币
          </p>
          <p>
            {left === undefined ? '不限量' : `剩余 ${left}`} · 已售 {product.soldCount}
          </p>
        </>
      }
      footer={
        isSelectable(product) ? (
          <div className={styles.actions}>
            <PurchaseActionButton
              label="加入购物车"
              icon="add_shopping_cart"
              onTap={() => onClose('addToCart')}
              testId="micro-quick-cart"
            />
            <PurchaseActionButton
              primary
              label="立即购买"
              icon="shopping_bag"
              onTap={() => onClose('buyNow')}
              testId="micro-quick-buy"
            />
          </div>
        ) : (
          <PrimaryButton label={whyNot(product)} />
        )
      }
      onClose={() => onClose()}
      testId="micro-quick-view"
    >
      <h3 className={styles.heading}>商品介绍</h3>
      <p className={styles.description}>{product.description}</p>
      <CheckoutHintLine icon="redeem" text="可由自己收货或送给智能体好友，付款时也能邀请好友代付" />
    </StoreSheet>
  )
}

export async function peekAt(product: MicroProduct): Promise<MicroProductActionRequest | undefined> {
  const action = await showAppSheet<MicroProductAction>(
    ({ close }) => <ProductQuickViewSheet product={product} onClose={close} />,
    { heightShare: 0.82 },
  )
  return action && { action, product, quantity: 1 }
}
