/*
 * Shows what things cost: chat replies, the simulated phone, creation and voice, and the goods of
 * the store. It only displays the `GuidePrices` it is given and asks for a reload through
 * `onRefresh`. Each part has something to show at any time, because missing models or products are
 * replaced by a row that says where to find the price. `PriceSectionCard` groups the rows, and
 * `PriceRow` lays out texts that are already formatted.
 */
import type { ReactNode } from 'react'
import { router } from '@/core/router'
import type { StoreProduct } from '@/features/money/store'
import { Icon, type IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import { ProgressLine } from '@/ui/ProgressLine'
import type { GuidePrices } from './guidePrices'
import styles from './PriceListView.module.css'

interface PriceRowProps {
  title: string
  text: string
  /**
   * Finished text that includes the currency, such as "5 能量", or words such as "按量" where there is
   * no fixed amount.
   */
  price: string
  /** The price before a discount. */
  oldPrice?: string
  /**
   * What the price is for, such as "/ 次". It is shown smaller, after the price.
   */
  unit?: string
}

/**
 * Voice cards are described by their duration, in whole minutes: 1800 seconds give 30, and 3599
 * give 59, since a started minute isn't counted. Other products show their own description.
 */
const describeProduct = ({ productType, grantSeconds, description }: StoreProduct) =>
  productType === 'VOICE_CARD' ? `增加 ${Math.trunc(grantSeconds / 60)} 分钟语音通话时长` : description

export function PriceListView({ prices, onRefresh }: { prices: GuidePrices; onRefresh: () => void }) {
  // `pricing` has values even before the first answer, because the holder starts with the fallback
  // prices. `models` and `products` start empty.
  const { pricing, models, products, loading, partlyFailed, keepsEarlier } = prices
  const { generationCost, generationOriginalCost, generationDiscountEnabled } = pricing
  // The flag alone isn't enough: the price must really be lower. With 8 instead of 10, the 10 is
  // shown struck through; with 10 and 10 there is no old price, even if the discount is enabled.
  const hasDiscount = generationDiscountEnabled && generationCost < generationOriginalCost
  // The alert is hidden during a load, so after a tap on retry the progress line takes its place.
  // Its text depends on `keepsEarlier`: earlier prices if each source has answered at least once,
  // otherwise the default rules. Models billed by length show their token prices as text and "按量"
  // as price, because their `price` doesn't apply to a reply. Model rows are keyed by title,
  // products by id. Single chats and text messages read the same cost field, so they can't differ
  // here.
  return (
    <div className={styles.list} data-testid="pricing-list">
      <CurrencySummary />
      {loading && <ProgressLine label="正在刷新价格" />}
      {partlyFailed && !loading && (
        <section className={styles.fallback} role="alert">
          <Icon name="info_outlined" size={17} />
          <span>部分实时价格加载失败，当前显示{keepsEarlier ? '之前的价格' : '默认规则'}</span>
          <button type="button" onClick={onRefresh}>
            <Icon name="refresh" size={15} />
            重试
          </button>
        </section>
      )}
      <PriceSectionCard icon="chat_bubble_outline" color="#57d6b1" title="普通聊天" note="按智能体回复计费">
        {models.map(({ title, description, price, tokenPrices }) =>
          tokenPrices ? (
            <PriceRow key={title} title={title} text={tokenPrices} price="按量" />
          ) : (
            <PriceRow key={title} title={title} text={description || '普通回复'} price={`${price} 能量`} unit="/ 条" />
          ),
        )}
        {models.length === 0 && <PriceRow title="所选模型" text="具体价格显示在聊天页模型选择器中" price="实时价格" />}
        <PriceRow
          title="灵感 / 重说"
          text="按所选生成功能计费"
          price={`${generationCost} 能量`}
          oldPrice={hasDiscount ? `${generationOriginalCost} 能量` : undefined}
          unit="/ 次"
        />
        {pricing.phoneInspectionEnabled && (
          <PriceRow
            title="查手机"
            text="生成一次完整手机内容快照"
            price={`首次免费，后续 ${pricing.phoneInspectionCost} 能量`}
            unit="/ 次"
          />
        )}
      </PriceSectionCard>
      <PriceSectionCard icon="phone_iphone" color="#ff7e86" title="澜汀微聊" note="只对实际产生的智能体回复扣费">
        <PriceRow title="单聊" text="智能体完成一次回复" price={`${pricing.simSingleTurnCost} 能量`} unit="/ 次" />
        <PriceRow title="短信" text="智能体完成一次短信回复" price={`${pricing.simSingleTurnCost} 能量`} unit="/ 次" />
        <PriceRow
          title="群聊"
          text="按本轮实际回复的智能体数量计算"
          price={`${pricing.simGroupReplyCost} 能量`}
          unit="/ 位回复"
        />
      </PriceSectionCard>
      <PriceSectionCard
        icon="auto_awesome_outlined"
        color="#ffc66d"
        title="创作与语音"
        note="提交任务前会再次显示所需余额"
      >
        <PriceRow
          title="生成形象"
          text="每次提交一项图片生成任务"
          price={`${pricing.imageGenerationCost} 能量`}
          unit="/ 次"
        />
        <PriceRow
          title="生成语音"
          text={`基础 ${pricing.ttsBaseCost} 能量；每满 ${pricing.ttsBillingUnitCharacters} 个可朗读字符再增加 1 能量`}
          price="按长度"
        />
        <PriceRow title="语音通话" text="接通后按秒扣除语音卡时长，呼叫等待不扣时长" price="语音时长" />
      </PriceSectionCard>
      <PriceSectionCard icon="storefront_outlined" color="#67b7f7" title="商店商品" note="商品和价格由后台实时更新">
        {products.map((product) => (
          <PriceRow
            key={product.id}
            title={product.name}
            text={describeProduct(product)}
            price={`${product.priceCoins} 铜币`}
          />
        ))}
        {products.length === 0 && <PriceRow title="商店商品" text="进入商店查看当前上架商品" price="实时价格" />}
        <button type="button" className={styles.store} onClick={() => void router.push('/store')}>
          <Icon name="storefront_outlined" size={17} />
          进入商店
        </button>
      </PriceSectionCard>
      <p className={styles.end}>价格从服务器实时读取。实际扣费以操作前的确认提示为准；余额不足时任务不会开始。</p>
    </div>
  )
}

/**
 * Fixed explanations, not balances. The entries are read by position, and the name is also the
 * React key.
 */
const CURRENCIES: readonly (readonly [icon: IconName, color: string, name: string, use: string])[] = [
  ['bolt', '#ffc66d', '能量', 'AI 功能'],
  ['paid_outlined', '#57d6b1', '铜币', '购买商品'],
  ['schedule', '#ff7e86', '语音时长', '通话消耗'],
]

/**
 * Takes no props, so it looks the same while prices are loading or after they failed.
 */
const CurrencySummary = () => (
  <ul className={styles.currencies}>
    {CURRENCIES.map(([icon, color, name, use]) => (
      <li key={name}>
        <Icon name={icon} size={20} color={color} />
        <strong>{name}</strong>
        <small>{use}</small>
      </li>
    ))}
  </ul>
)

interface PriceSectionCardProps {
  icon: IconName
  color: string
  title: string
  note: string
  /**
   * Rows and, in the store's card, also the button that opens the store.
   */
  children: ReactNode
}

const PriceSectionCard = ({ icon, color, title, note, children }: PriceSectionCardProps) => (
  <section className={styles.card}>
    <header>
      <IconTile icon={icon} color={color} />
      <span>
        <h2>{title}</h2>
        <small className={styles.note}>{note}</small>
      </span>
    </header>
    {children}
  </section>
)

/**
 * `oldPrice` and `unit` are left out together with their elements when they are undefined or
 * empty, so callers can pass the result of a condition, as the row for inspirations does with
 * `hasDiscount`.
 */
const PriceRow = ({ title, text, price, oldPrice, unit }: PriceRowProps) => (
  <div className={styles.row}>
    <span>
      <strong>{title}</strong>
      <small>{text}</small>
    </span>
    <span className={styles.price}>
      {oldPrice && <s>{oldPrice}</s>}
      <b>{price}</b>
      {unit && <small>{unit}</small>}
    </span>
  </div>
)
