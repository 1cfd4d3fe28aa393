/*
 * Shows the recharge row with its current status, and asks for the status again after each tap.
 */
import { useHolder, useLoaded } from '@/core/holders'
import { usePage } from '@/core/router'
import { openRechargeIfAvailable, rechargeOpening, rechargeStatus } from '@/shared/recharge'
import { Icon } from '@/ui/Icon'
import { MenuRow } from '@/ui/MenuRows'
import { Spinner } from '@/ui/Spinner'
import styles from './RechargeRow.module.css'

/** Opens the recharge page, or says that recharging isn't possible at the moment. */
export function RechargeRow() {
  const page = usePage()
  const { value: status } = useLoaded(rechargeStatus)
  // The holder lives outside this row, so the spinner follows the shared opening state and not
  // just taps made here.
  const isOpening = useHolder(rechargeOpening)
  // Compares with `false` on purpose: while the status is unknown, the row looks open instead of
  // flashing "维护中".
  const isClosed = status?.enabled === false
  const open = async () => {
    await openRechargeIfAvailable(page)
    // The status may have changed during the opening; a page that has closed no longer needs it.
    if (page.alive) void rechargeStatus.refresh()
  }
  return (
    <MenuRow
      icon="bolt"
      title="充值中心"
      subtitle={isClosed ? status.message : '补充能量与铜币'}
      end={
        <span className={styles.end} data-closed={isClosed ? '' : undefined}>
          {isClosed ? '维护中' : '立即充值'}
          {isOpening ? (
            <Spinner size={16} />
          ) : (
            <Icon name={isClosed ? 'build' : 'chevron_right'} size={isClosed ? 15 : 20} />
          )}
        </span>
      }
      onTap={() => void open()}
    />
  )
}
