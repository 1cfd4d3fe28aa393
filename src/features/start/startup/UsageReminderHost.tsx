import { type ReactNode, useEffect } from 'react'
import { useHolder } from '@/core/holders'
import { stack } from '@/core/router/router'
import { PrimaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './UsageReminderHost.module.css'
import { usageReminder } from './usageReminder'

function describeDuration(milliseconds: number): string {
  const minutes = Math.floor(milliseconds / 60_000)
  return minutes % 60 === 0 ? `${minutes / 60} 小时` : `${minutes} 分钟`
}

function UsageReminderDialog({ used, onDismiss }: { used: number; onDismiss: () => void }) {
  useEffect(() => {
    stack.holdBack(true)
    return () => stack.holdBack(false)
  }, [])
  return (
    <div className={styles.barrier} role="alertdialog" aria-modal aria-label="使用时长提醒">
      <section className={styles.card} data-testid="ai-usage-reminder-dialog">
        <span className={styles.mark}>
          <Icon name="schedule" size={26} />
        </span>
        <h2 className={styles.title}>连续使用时长提醒</h2>
        <p className={styles.duration} data-testid="ai-usage-reminder-duration">
          你已累计使用 {describeDuration(used)}
        </p>
        <p className={styles.text}>当前角色与互动内容由人工智能生成，并非真人。请适当休息，留意现实生活与身心状态。</p>
        <PrimaryButton label="我知道了" height={45} onTap={onDismiss} testId="ai-usage-reminder-confirm" />
      </section>
    </div>
  )
}

/** Lays the reminder to rest over the whole app, whatever page it is on. */
export function UsageReminderHost({ children }: { children: ReactNode }) {
  const used = useHolder(usageReminder.due)
  return (
    <>
      <div className={styles.app} inert={used !== undefined}>
        {children}
      </div>
      {used !== undefined && <UsageReminderDialog used={used} onDismiss={usageReminder.dismiss} />}
    </>
  )
}
