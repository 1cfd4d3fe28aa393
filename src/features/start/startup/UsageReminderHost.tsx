import { type ReactNode, useEffect } from 'react'
import { useHolder } from '@/core/holders'
import { stack } from '@/core/router/router'
import { PrimaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './UsageReminderHost.module.css'
import type { RestReminder } from './usage'
import { usageReminder } from './usageReminder'

const LOOKS = {
  usage: {
    label: '使用时长提醒',
    icon: 'schedule',
    title: '连续使用时长提醒',
    text: '当前角色与互动内容由人工智能生成，并非真人。请适当休息，留意现实生活与身心状态。',
  },
  night: {
    label: '深夜休息提醒',
    icon: 'bedtime',
    title: '夜深了，注意休息',
    text: '现在是深夜时段（23:00–06:00）。当前角色与互动内容由人工智能生成，并非真人。熬夜伤身，早点睡吧。',
  },
} as const

function describeDuration(milliseconds: number): string {
  const minutes = Math.floor(milliseconds / 60_000)
  return minutes % 60 === 0 ? `${minutes / 60} 小时` : `${minutes} 分钟`
}

function RestReminderDialog({ reminder, onDismiss }: { reminder: RestReminder; onDismiss: () => void }) {
  useEffect(() => {
    stack.holdBack(true)
    return () => stack.holdBack(false)
  }, [])
  const { label, icon, title, text } = LOOKS[reminder.kind]
  return (
    <div className={styles.barrier} role="alertdialog" aria-modal aria-label={label}>
      <section className={styles.card} data-testid={`ai-${reminder.kind}-reminder-dialog`}>
        <span className={styles.mark}>
          <Icon name={icon} size={26} />
        </span>
        <h2 className={styles.title}>{title}</h2>
        {reminder.kind === 'usage' && (
          <p className={styles.duration} data-testid="ai-usage-reminder-duration">
            你已累计使用 {describeDuration(reminder.used)}
          </p>
        )}
        <p className={styles.text}>{text}</p>
        <PrimaryButton label="我知道了" height={45} onTap={onDismiss} testId="ai-usage-reminder-confirm" />
      </section>
    </div>
  )
}

/** Shows the reminder to rest above the whole app, on any page. */
export function UsageReminderHost({ children }: { children: ReactNode }) {
  const reminder = useHolder(usageReminder.due)
  return (
    <>
      <div className={styles.app} inert={reminder !== undefined}>
        {children}
      </div>
      {reminder && <RestReminderDialog key={reminder.kind} reminder={reminder} onDismiss={usageReminder.dismiss} />}
    </>
  )
}
