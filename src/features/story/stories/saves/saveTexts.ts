import type { SavePersona } from '@/features/talk/personas'
import { DAY, formatClockTime, formatFirstHour, isSameDay } from '@/ui/text/times'
import type { StorySaveEntry } from '../records/storySave'

const SEX_LABELS: Record<string, string> = { male: '男', female: '女', other: '其他' }
const LABEL_LENGTH = 10

/** The persona's name, or else its sex or the beginning of its text. */
export function savePersonaLabel({ name, sex, prompt }: SavePersona): string {
  if (name.trim() || SEX_LABELS[sex]) return name.trim() || (SEX_LABELS[sex] ?? '')
  const words = [...prompt.replace(/\s+/g, ' ').trim()]
  return words.length > LABEL_LENGTH ? `${words.slice(0, LABEL_LENGTH).join('')}…` : words.join('')
}

/** "12 分钟前", "今天 08:30", "昨天 21:05", "5月1日", "2024/5/1" */
export function formatSaveTime(time: Date | undefined, now = new Date()): string {
  if (!time) return ''
  const fresh = formatFirstHour(time, now, ' ')
  if (fresh) return fresh
  if (isSameDay(time, now)) return `今天 ${formatClockTime(time)}`
  if (isSameDay(time, new Date(now.getTime() - DAY))) return `昨天 ${formatClockTime(time)}`
  const [month, day] = [time.getMonth() + 1, time.getDate()]
  return time.getFullYear() === now.getFullYear() ? `${month}月${day}日` : `${time.getFullYear()}/${month}/${day}`
}

export const saveSubtitle = ({ chapter, sceneName }: StorySaveEntry): string =>
  [chapter, sceneName].filter(Boolean).join(' · ')

function branchOriginText({ branchOfName, branchMessageCount }: StorySaveEntry): string {
  if (!branchOfName) return ''
  return branchMessageCount === undefined
    ? `从「${branchOfName}」分出`
    : `从「${branchOfName}」第 ${branchMessageCount} 条分出`
}

/** The number of turns, the time of the last change, and where a branch comes from. */
export function saveMetaLine(save: StorySaveEntry): string {
  const time = formatSaveTime(save.updatedAt ?? save.createdAt)
  return [`已进行 ${save.turnNo} 轮`, time, branchOriginText(save)].filter(Boolean).join(' · ')
}
