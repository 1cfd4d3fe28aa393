/*
 * Draws one card for two kinds of messages, gifts and payment requests, told apart by
 * `isPaymentRequest`. The content is parsed first unless the caller already has a card, then the
 * title, status, icon and tint are chosen, and the markup only fills them in. `isInChat` adds
 * fallback texts, a larger picture and, for gifts, a footer. The buyer's note appears only on
 * gifts, the amount and the failure reason only on payment requests.
 */
import type { CSSProperties } from 'react'
import { parseStoreCardPayload, paymentStatusText, type StoreCardPayload } from '@/shared/records/storeCards'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './StoreCard.module.css'

interface Status {
  readonly icon: IconName
  readonly color: string
}

const GREEN = '#3fae7c'
const DONE: Status = { icon: 'check_circle', color: GREEN }
const WAITING: Status = { icon: 'hourglass_top', color: '#d9962b' }
/**
 * Looked up with the display text from `paymentStatusText`, not with a status code. If a text
 * changes there, its key must change here too, or the card falls back to the look of `WAITING`.
 */
const STATUSES: Readonly<Record<string, Status>> = {
  已代付: DONE,
  未代付: { icon: 'block', color: '#e05563' },
  处理失败: { icon: 'error_outline', color: '#e05563' },
}

/** The service sums up several products as "共 3 件商品". */
const isManyProducts = (name: string) => name.startsWith('共') && name.includes('件商品')

/**
 * Callers pass either the raw message content or a card that is already parsed.
 */
type StoreCardProps = ({ content: string } | { card: StoreCardPayload }) & {
  isPaymentRequest: boolean
  /** Whether this is the message itself, not a quoted or shared one. It then shows more. */
  isInChat?: boolean
}

/** A gift from the phone's shop, or a request to pay for one. */
export function StoreCard(props: StoreCardProps) {
  const { isPaymentRequest, isInChat } = props
  const card = 'card' in props ? props.card : parseStoreCardPayload(props.content, isPaymentRequest)
  // `||` also replaces an empty name. Outside the chat a missing name stays empty, which leaves
  // out the whole recipient line.
  const recipientName = card.recipientName || (isInChat ? (isPaymentRequest ? '智能体好友' : '对方') : '')
  // `??` keeps a real amount of 0. A missing amount becomes 0 in the chat, but stays undefined
  // elsewhere, so that a quoted request shows no amount instead of a made-up one.
  const amount = card.amount ?? (isInChat ? 0 : undefined)
  const isMany = isManyProducts(card.productName)
  const title = isPaymentRequest
    ? isMany
      ? '多件商品代付'
      : '好友代付请求'
    : isMany
      ? '多件礼物已送达'
      : '送给你的礼物'
  const label = isPaymentRequest ? paymentStatusText(card.paymentStatus) : '已送达'
  // A gift counts as delivered at once. A request whose label has no entry in `STATUSES` gets the
  // hourglass but keeps its own label.
  const status = isPaymentRequest ? (STATUSES[label] ?? WAITING) : DONE
  const icon = isPaymentRequest ? 'account_balance_wallet' : 'card_giftcard'
  // Stands in for the product picture both while it loads and when it fails.
  const plain = (
    <span className={styles.plain}>
      <Icon name={icon} size={25} />
    </span>
  )
  return (
    <div
      className={styles.card}
      data-wide={isInChat ? '' : undefined}
      style={{ '--tint': isPaymentRequest ? '#7857e8' : '#e5608f' } as CSSProperties}
      data-testid={isPaymentRequest ? 'shared-payment-card' : 'shared-gift-card'}
    >
      <p className={styles.head}>
        <Icon name={icon} size={17} />
        <span className={styles.title}>{title}</span>
        <span className={styles.status} style={{ color: status.color }}>
          <Icon name={status.icon} size={15} />
          {label}
        </span>
      </p>
      <div className={styles.body}>
        <CachedImageView
          src={card.productImageUrl}
          width={isInChat ? 58 : 54}
          height={isInChat ? 58 : 54}
          className={styles.picture}
          placeholder={plain}
          errorView={plain}
        />
        <div className={styles.words}>
          <p className={styles.product}>{card.productName}</p>
          {recipientName && (
            <p className={styles.recipient}>
              {isPaymentRequest ? '送给 ' : '你把它买给了 '}
              {recipientName}
            </p>
          )}
          {isPaymentRequest && amount !== undefined && <p className={styles.amount}>{amount} 虚拟币</p>}
        </div>
      </div>
      {!isPaymentRequest && card.buyerNote && <p className={styles.quote}>“{card.buyerNote}”</p>}
      {isPaymentRequest && card.failureReason && <p className={styles.reason}>{card.failureReason}</p>}
      {!isPaymentRequest && isInChat && <p className={styles.foot}>澜汀微聊商店</p>}
    </div>
  )
}
