import { PrimaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { ProductImage } from './ProductImage'
import styles from './PurchaseConfirmSheet.module.css'
import { isSoldOut, productSummary, type StoreProduct } from './records'
import type { HeatTarget, StoreDialogs } from './store'

interface PurchaseConfirmSheetProps {
  product: StoreProduct
  coins: number
  /** The agent that a heat card is for. */
  target: HeatTarget | undefined
  onPay: () => void
}

const GOLD = 'var(--gold)'

function PurchaseConfirmSheet({ product, coins, target, onPay }: PurchaseConfirmSheetProps) {
  const { name, productType, priceCoins, dailyLimit = 0, remainingToday = 0, accentColor } = product
  const soldOut = isSoldOut(product)
  return (
    <AppBottomSheet
      floating
      padding="4px 16px 16px"
      testId="store-confirm"
      footer={
        <PrimaryButton
          label={soldOut ? '今日已售罄' : `支付 ${priceCoins} 铜币`}
          icon="lock_outlined"
          height={46}
          testId="store-pay"
          onTap={soldOut ? undefined : onPay}
        />
      }
    >
      <div className={styles.picture}>
        <ProductImage product={product} />
      </div>
      <h2 className={styles.name}>{name}</h2>
      <p className={styles.hint}>确认本次购买信息</p>
      <dl className={styles.rows}>
        <PurchaseInfoRow label="商品内容" value={productSummary(product)} />
        {target && <PurchaseInfoRow label="加热对象" value={target.agentName} />}
        {productType === 'CHAT_PASS' && (
          <p className={styles.note}>
            <Icon name="info_outlined" size={17} color={GOLD} />
            一日畅聊卡覆盖聊天页和澜汀微聊中标注“畅聊卡适用”的模型；图片生成、查手机、语音生成和电话不包含在内。
          </p>
        )}
        {dailyLimit >= 1 && (
          <PurchaseInfoRow
            label="今日库存"
            value={soldOut ? '已售罄' : `剩余 ${remainingToday}/${dailyLimit}`}
            color={GOLD}
          />
        )}
        <PurchaseInfoRow label="应付金额" value={`${priceCoins} 铜币`} color={accentColor} />
        <hr />
        <PurchaseInfoRow label="当前余额" value={`${coins} 铜币`} />
        <PurchaseInfoRow label="购买后余额" value={`${coins - priceCoins} 铜币`} />
      </dl>
    </AppBottomSheet>
  )
}

const PurchaseInfoRow = ({ label, value, color }: { label: string; value: string; color?: string }) => (
  <div>
    <dt>{label}</dt>
    <dd style={{ color }}>{value}</dd>
  </div>
)

/** Returns true only if the user taps the pay button. */
export const confirmPurchase: StoreDialogs['confirmPurchase'] = async (product, coins, target) =>
  (await showAppSheet<boolean>(
    ({ close }) => <PurchaseConfirmSheet product={product} coins={coins} target={target} onPay={() => close(true)} />,
    { careful: true },
  )) === true
