/*
 * Lists the sold orders in a sheet and returns the one that is tapped. Each row passes its order
 * to `onClose`, which is the sheet's own close function, so one call both closes the sheet and
 * settles the promise.
 */
import { FormSheet } from '@/ui/form/FormSheet'
import { Icon } from '@/ui/Icon'
import { showAppSheet } from '@/ui/sheets'
import { EmptyStateView } from '@/ui/states'
import { formatMonthDayTime } from '@/ui/text/times'
import type { MicroOrder } from '../records/order'
import look from '../storeLook.module.css'
import styles from './SalesSheet.module.css'

interface SalesSheetProps {
  /**
   * Shown in the given order; nothing is sorted here.
   */
  sales: readonly MicroOrder[]
  /**
   * Without an order, the user only closed the list.
   */
  onClose: (order?: MicroOrder) => void
}

/**
 * The amount is that of the whole order: two pieces at 9 coins appear as +18. With no sales, the
 * notice stands above an empty list.
 */
const SalesRecordsSheet = ({ sales, onClose }: SalesSheetProps) => (
  <div className={`${look.store} ${look.sheet}`}>
    <FormSheet fills title="销售记录" onClose={() => onClose()} testId="micro-sales">
      {sales.length === 0 && <EmptyStateView compact icon="receipt_long_outlined" title="还没有售出商品" />}
      <ul className={styles.sales}>
        {sales.map((order) => (
          <li key={order.id}>
            <button type="button" className={styles.sale} onClick={() => onClose(order)}>
              <Icon name="sell_outlined" size={20} color="var(--paid)" />
              <span className={styles.words}>
                <strong>{order.productName}</strong>
                <small>
                  买家 {order.buyerName} · {formatMonthDayTime(order.createTime)}
                </small>
              </span>
              <b>+{order.priceCoins}</b>
            </button>
          </li>
        ))}
      </ul>
    </FormSheet>
  </div>
)

/** Resolves to the order that the user wants to see. */
export const showSales = (sales: readonly MicroOrder[]): Promise<MicroOrder | undefined> =>
  showAppSheet<MicroOrder>(({ close }) => <SalesRecordsSheet sales={sales} onClose={close} />, { heightShare: 0.72 })
