import type { CSSProperties } from 'react'
import { useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { PrimaryButton } from '@/ui/buttons'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { PagedList } from '@/ui/PagedList'
import { EmptyStateView } from '@/ui/states'
import { type MicroOrder, ORDER_FILTERS, type OrderFilter } from '../records/order'
import { OrderCard } from './OrderCard'
import styles from './OrdersTab.module.css'
import type { Orders } from './orders'

const COUNTS: readonly { filter: OrderFilter; label: string; color: string }[] = [
  { filter: 'ALL', label: '全部', color: 'var(--accent)' },
  { filter: 'WAITING', label: '待付款', color: 'var(--error)' },
  { filter: 'DELIVERED', label: '已送达', color: 'var(--paid)' },
]

const OrdersSummaryCard = ({ orders }: { orders: readonly MicroOrder[] }) => (
  <section className={styles.summary}>
    <h2>我的订单</h2>
    <dl>
      {COUNTS.map(({ filter, label, color }) => (
        <div key={filter} style={{ '--tone': color } as CSSProperties}>
          <dd>{orders.filter(ORDER_FILTERS[filter]).length}</dd>
          <dt>{label}</dt>
        </div>
      ))}
    </dl>
  </section>
)

interface OrdersTabProps {
  orders: Orders
  onOpen: (order: MicroOrder) => void
  onBrowse: () => void
}

export function OrdersTab({ orders, onOpen, onBrowse }: OrdersTabProps) {
  const filter = useHolder(orders.filter)
  return (
    <PagedList
      list={orders.list}
      end=""
      empty={
        <>
          <OrdersSummaryCard orders={[]} />
          <EmptyStateView
            icon="receipt_long_outlined"
            title="还没有购买记录"
            message="买下的东西会在这里等着送达，也可以直接送给智能体好友。"
          >
            <PrimaryButton label="去挑一件" height={40} glow={false} onTap={onBrowse} />
          </EmptyStateView>
        </>
      }
    >
      {(all) => {
        const shown = all.filter(ORDER_FILTERS[filter])
        return (
          <div className={styles.orders}>
            <OrdersSummaryCard orders={all} />
            <FormSegmentedChoice
              label="筛选订单"
              items={[
                { value: 'ALL', label: '全部订单' },
                { value: 'WAITING', label: '待付款' },
                { value: 'DELIVERED', label: '已送达' },
              ]}
              value={filter}
              onChange={(next) => {
                haptic()
                orders.filter.set(next)
              }}
            />
            {shown.map((order) => (
              <OrderCard key={order.id} order={order} onOpen={onOpen} />
            ))}
            {shown.length === 0 && (
              <EmptyStateView
                compact
                icon="filter_alt_off"
                title="这个状态下还没有订单"
                message="换个筛选看看，或者去挑一件新的。"
              />
            )}
          </div>
        )
      }}
    </PagedList>
  )
}
