import { useEffect, useRef, useState } from 'react'
import { hasHost } from '@/platform/host'
import { addCalendarEvent, type ReminderOutcome, setAlarm } from '@/platform/phoneReminders'
import { type ReminderEntry, reminderTimeLabel } from '@/shared/records/reminder'
import { accentStyle } from '@/ui/accent'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './ReminderCard.module.css'

const KINDS = {
  alarm: {
    icon: 'schedule',
    accent: '#e8834a',
    action: '设置闹钟',
    done: '已创建闹钟',
    toast: '闹钟已创建',
    put: setAlarm,
  },
  event: {
    icon: 'calendar_today',
    accent: '#3e7bc4',
    action: '加入日历',
    done: '已加入日历',
    toast: '日程已加入日历',
    put: addCalendarEvent,
  },
} as const

const FOOTERS: Partial<Record<ReminderOutcome, string>> = {
  created: '已经加到你的手机上了',
  opened: '还需要你在系统应用里按保存',
  saved: '打开下载的日历文件，就能加入日历',
}

const LABELS: Partial<Record<ReminderOutcome, string>> = { opened: '已打开系统应用', saved: '已下载日历文件' }

/** What a tap will do. Browsers can't set alarms, and can only add to the calendar by downloading a file. */
function describeAction(kind: ReminderEntry['kind']): string {
  if (hasHost()) return '会直接加到你手机上；没有权限时会打开系统应用让你确认'
  return kind === 'alarm' ? '浏览器里设不了闹钟，可以在手机的时钟里添加' : '会下载一个日历文件，打开它就能加入日历'
}

/** A reminder from an agent, with a button that adds it to the phone's calendar or alarms. */
export function ReminderCard({ reminder }: { reminder: ReminderEntry }) {
  const { icon, accent, action, done, toast, put } = KINDS[reminder.kind]
  const [busy, setBusy] = useState(false)
  const [outcome, setOutcome] = useState<ReminderOutcome>()
  const isShown = useRef(true)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])

  const add = async () => {
    if (busy) return
    setBusy(true)
    const result = await put(reminder)
    if (!isShown.current) return
    setBusy(false)
    setOutcome(result)
    if (result === 'created') showToast(toast, { place: 'centre' })
    if (result === 'failed') showToast('没能打开系统应用，可以手动添加', { place: 'centre' })
  }
  const label = outcome === 'created' ? done : ((outcome && LABELS[outcome]) ?? action)
  return (
    <section className={styles.card} style={accentStyle(accent)}>
      <div className={styles.head}>
        <span className={styles.tile}>
          <Icon name={icon} size={20} />
        </span>
        <div className={styles.words}>
          <strong>{reminder.title}</strong>
          <time dateTime={reminder.time.toISOString()}>{reminderTimeLabel(reminder.time)}</time>
          {reminder.note && <p>{reminder.note}</p>}
        </div>
      </div>
      {(reminder.kind === 'event' || hasHost()) && (
        <button
          type="button"
          className={styles.button}
          data-done={outcome && outcome !== 'failed' ? '' : undefined}
          aria-busy={busy}
          onClick={() => void add()}
        >
          {busy ? <Spinner size={18} color="var(--accent)" label="正在添加" /> : label}
        </button>
      )}
      <p className={styles.foot}>{(outcome && FOOTERS[outcome]) ?? describeAction(reminder.kind)}</p>
    </section>
  )
}
