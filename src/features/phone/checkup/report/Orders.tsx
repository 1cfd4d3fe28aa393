/*
 * Shows the orders of a report as a list of cards. They come in the same general row format as the
 * photos, so the status of an order is found in the field "trailing", and its tone only matters
 * for the note.
 */
import { readMapList } from '@/core/fields'
import { type JsonObject, readText } from '@/core/json'
import { Icon } from '@/ui/Icon'
import styles from './Orders.module.css'
import { ReportEmpty, ReportSection, tintOf } from './pieces'

function OrderCard({ order }: { order: JsonObject }) {
  const read = (key: string) => readText(order[key])
  // The status is free text, and a cancelled order is recognized by the word "取消" anywhere in it,
  // as in "已取消". Other wordings of a cancellation would look like a normal status.
  const [title, status, note, time] = [read('title'), read('trailing'), read('note'), read('time')]
  return (
    <li className={styles.order}>
      <header>
        <span className={styles.badge} style={{ background: tintOf(title) }}>
          <Icon name="shopping_bag" size={15} />
        </span>
        <strong>{title}</strong>
        <span className={styles.status} data-cancelled={status.includes('取消') || undefined}>
          {status}
        </span>
      </header>
      <div className={styles.body}>
        {read('subtitle') && <p>{read('subtitle')}</p>}
        {note && (
          <p className={styles.note} data-warning={read('tone') === 'warn' || undefined}>
            <Icon name="info_outlined" size={14} />
            {note}
          </p>
        )}
        {time && <p className={styles.time}>下单时间 {time}</p>}
      </div>
    </li>
  )
}

export function Orders({ payload }: { payload: JsonObject }) {
  // Order and number of the cards follow the rows, and none is skipped, even without a title.
  const orders = readMapList(payload.rows)
  return (
    <ReportSection>
      {orders.length === 0 ? (
        <ReportEmpty text="最近没有订单" />
      ) : (
        <ul className={styles.list}>
          {orders.map((order, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a report never changes, and its rows have no ids
            <OrderCard key={index} order={order} />
          ))}
        </ul>
      )}
    </ReportSection>
  )
}
