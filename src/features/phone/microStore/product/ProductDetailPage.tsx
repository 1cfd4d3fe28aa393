import { useHolder } from '@/core/holders'
import { router, usePage, usePageHolder } from '@/core/router'
import { reportContent } from '@/shared/report/contentReport'
import { SecondaryButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView } from '@/ui/states'
import { GiftToAgentButton, PurchaseActionButton, QuantityStepper, ShopCircleButton } from '../pieces/controls'
import { isSoldOut, type MicroProduct, type MicroProductActionRequest, mostPieces } from '../records/product'
import look from '../storeLook.module.css'
import { Gallery } from './Gallery'
import { handOn, useHandingOn } from './openProduct'
import styles from './ProductDetailPage.module.css'
import { ProductSkeleton } from './ProductSkeleton'
import { createProductDetail } from './productDetail'
import { Introduction, PriceCard, Reviews, SellerCard } from './sections'

const reportProduct = ({ id, name }: MicroProduct) =>
  reportContent({
    kind: 'micro-product',
    id,
    subject: name,
    thank: () => showToast('举报已提交，我们会尽快处理'),
  })

interface ProductDetailPageProps {
  productId: string
  /** The record that the previous page already has. It is shown while the newest one is being loaded. */
  product?: object
}

/** Closes with what the user wants to do with the product. */
export default function MicroProductDetailPage({ productId, product: given }: ProductDetailPageProps) {
  const page = usePage()
  useHandingOn()
  const detail = usePageHolder(() =>
    createProductDetail(productId, given as MicroProduct | undefined, (request) => handOn(page, request)),
  )
  const { product, loading, error, quantity } = useHolder(detail.state)
  const close = () => void router.back()
  const draw = () => {
    if (!product)
      return loading ? (
        <ProductSkeleton />
      ) : (
        <EmptyStateView icon="storefront" title="商品打不开" message={error} testId="micro-product-missing">
          <SecondaryButton label="返回" height={40} expand={false} onTap={close} />
        </EmptyStateView>
      )
    const openShop = () => {
      const { sellerId, sellerName } = product
      void router.push('/simMicroShop', { sellerId, sellerName })
    }
    const isGone = isSoldOut(product)
    const act = (action: MicroProductActionRequest['action']) => (isGone ? undefined : () => detail.choose(action))
    return (
      <>
        <ScrollArea>
          <div className={styles.over}>
            <ShopCircleButton icon="arrow_back_ios_new" label="返回" onTap={close} />
            <span />
            {!product.mine && (
              <ShopCircleButton icon="flag_outlined" label="举报商品" onTap={() => void reportProduct(product)} />
            )}
            <ShopCircleButton icon="storefront" label="进入店铺" onTap={openShop} />
          </div>
          <Gallery product={product} />
          <p className={styles.collapsed} aria-hidden>
            {product.name}
          </p>
          <div className={styles.sections}>
            <PriceCard product={product} />
            <SellerCard product={product} onOpen={openShop} />
            <Introduction product={product} />
            <Reviews product={product} />
          </div>
        </ScrollArea>
        <footer className={styles.bar}>
          <QuantityStepper value={quantity} max={mostPieces(product)} onChange={detail.setQuantity} />
          <PurchaseActionButton label="加入购物车" onTap={act('addToCart')} testId="micro-product-cart" />
          <PurchaseActionButton
            label={isGone ? '已售罄' : '立即购买'}
            primary
            onTap={act('buyNow')}
            testId="micro-product-buy"
          />
          <GiftToAgentButton onTap={act('giftToAgent')} />
        </footer>
      </>
    )
  }
  return (
    <div className={`${look.store} ${styles.page}`} data-testid="micro-product">
      {draw()}
    </div>
  )
}
