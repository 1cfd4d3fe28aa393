import { writeCalendarFile } from './calendarFile'
import { hasHost, nativeChannel } from './host'
import { downloadFile } from './share'

export interface PhoneReminder {
  readonly title: string
  readonly note: string
  readonly time: Date
}

/**
 * "created" by the app itself, "opened" in the phone's own app for the user to confirm, or "saved" as a file for any
 * calendar.
 */
export type ReminderOutcome = 'created' | 'opened' | 'saved' | 'failed'

const calendar = nativeChannel('com.tidewell/calendar')
const HOUR = 3_600_000

/** True only when the host says so. */
async function succeeds(complaint: string, method: string, args?: unknown): Promise<boolean> {
  try {
    return (await calendar.invoke(method, args)) === true
  } catch (error) {
    console.debug(complaint, error)
    return false
  }
}

/** The phone's clock only takes an hour and a minute, so the alarm rings at the next such time. */
export async function setAlarm({ title, time }: PhoneReminder): Promise<ReminderOutcome> {
  const ring = (skipUi: boolean) =>
    succeeds(`设置闹钟失败（skipUi=${skipUi}）：`, 'setAlarm', {
      hour: time.getHours(),
      minutes: time.getMinutes(),
      message: title,
      skipUi,
    })
  if (await ring(true)) return 'created'
  return (await ring(false)) ? 'opened' : 'failed'
}

export async function addCalendarEvent({ title, note, time }: PhoneReminder): Promise<ReminderOutcome> {
  const event = { title, description: note, begin: time.getTime(), end: time.getTime() + HOUR }
  if (!hasHost()) {
    downloadFile(new File([writeCalendarFile(event)], '日程.ics', { type: 'text/calendar' }))
    return 'saved'
  }
  const mayWrite = () => succeeds('读取日历权限失败：', 'hasPermission')
  if (!(await mayWrite())) await succeeds('请求日历权限失败：', 'requestPermission')
  if ((await mayWrite()) && (await succeeds('直接写入日历失败：', 'insertEvent', event))) return 'created'
  return (await succeeds('打开系统日历失败：', 'openEventEditor', event)) ? 'opened' : 'failed'
}
