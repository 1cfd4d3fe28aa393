/*
 * Draws a store card from a shared record in one of two forms, chosen by `isPaymentRequest`: a
 * delivered gift or a request to pay. The content is parsed first, then title, label, status and
 * icon are derived from it, and the markup adds the details that belong to that form. The
 * component keeps no state, so equal props give the same card.
 */
import type { CSSProperties } from 'react'
import { parseStoreCardPayload, paymentStatusText } from '@/shared/records/microChatMessages'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './SharedRecordStoreCard.module.css'

interface Status {
  readonly icon: IconName
  readonly color: string
}

const GREEN = '#3fae7c'
const DONE: Status = { icon: 'check_circle', color: GREEN }
const WAITING: Status = { icon: 'hourglass_top', color: '#d9962b' }
/**
 * Keyed by the texts that paymentStatusText returns, so a change of wording there has to be
 * repeated here, or the label falls back to WAITING.
 */
const STATUSES: Readonly<Record<string, Status>> = {
  已代付: DONE,
  未代付: { icon: 'block', color: '#e05563' },
  处理失败: { icon: 'error_outline', color: '#e05563' },
}

/** Several things at once are summed up as "共 3 件商品". */
const isManyProducts = (name: string) => name.startsWith('共') && name.endsWith('件商品')

/** A gift from the store, or the wish that somebody pays for one. */
export function SharedRecordStoreCard(props: { content: string; isPaymentRequest: boolean }) {
  const { content, isPaymentRequest } = props
  const card = parseStoreCardPayload(content, isPaymentRequest)
  const isMany = isManyProducts(card.productName)
  // A request for "共 3 件商品" is titled "多件商品代付"; a gift with any other product name is titled
  // "送给你的礼物".
  const title = isPaymentRequest
    ? isMany
      ? '多件商品代付'
      : '好友代付请求'
    : isMany
      ? '多件礼物已送达'
      : '送给你的礼物'
  // A gift shows a fixed label, whatever payment status its content holds.
  const label = isPaymentRequest ? paymentStatusText(card.paymentStatus) : '已送达'
  const status = isPaymentRequest ? (STATUSES[label] ?? WAITING) : DONE
  const icon = isPaymentRequest ? 'account_balance_wallet' : 'card_giftcard'
  // Used twice below, as the picture's placeholder and as its error view, so a card without a
  // picture keeps the same layout.
  const plain = (
    <span className={styles.plain}>
      <Icon name={icon} size={25} />
    </span>
  )
  // The cast is needed because CSSProperties has no key for custom properties such as `--tint`.
  // Further down, the amount is compared with undefined so that an amount of 0 still appears,
  // while an empty recipient, note or reason is left out.
  return (
    <div
      className={styles.card}
      style={{ '--tint': isPaymentRequest ? '#7857e8' : 'var(--rose)' } as CSSProperties}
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
          width={54}
          height={54}
          className={styles.picture}
          placeholder={plain}
          errorView={plain}
        />
        <div className={styles.words}>
          <p className={styles.product}>{card.productName}</p>
          {card.recipientName && (
            <p className={styles.recipient}>
              {isPaymentRequest ? '送给 ' : '你把它买给了 '}
              {card.recipientName}
            </p>
          )}
          {isPaymentRequest && card.amount !== undefined && <p className={styles.amount}>{card.amount} 虚拟币</p>}
        </div>
      </div>
      {!isPaymentRequest && card.buyerNote && <p className={styles.quote}>“{card.buyerNote}”</p>}
      {isPaymentRequest && card.failureReason && <p className={styles.reason}>{card.failureReason}</p>}
    </div>
  )
}
