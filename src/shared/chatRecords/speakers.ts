import { formatClockTime, formatDate } from '@/ui/text/times'

/** The speaker's name in an exported chat. */
export function exportSpeakerLabel(role: string, agentName: string): string {
  if (role === 'user') return '我'
  if (role === 'giftsay') return '我（送礼）'
  return role === 'realSay' ? `${agentName}（真心话）` : agentName
}

/** Whether a message with this role isn't from the user. */
export const isAiRole = (role: string): boolean => role !== 'user' && role !== 'giftsay'

/** "2024-03-05 09:07" in the user's time zone. Empty without a time. */
export const formatExportTime = (time: Date | undefined): string =>
  time ? `${formatDate(time)} ${formatClockTime(time)}` : ''

/** Replaces characters that phones don't allow in file names, and limits the length. */
const safeFilePart = (name: string): string =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: no file may have them in its name
  [...name.replace(/[\\/:*?"<>|\s\u0000-\u001f]/g, '_')].slice(0, 40).join('')

/** "聊天记录_小雨_20260105_0907.txt" */
export function exportFileName(name: string, now: Date): string {
  const part = safeFilePart(name)
  const day = formatDate(now).replaceAll('-', '')
  const clock = formatClockTime(now).replace(':', '')
  return `聊天记录_${/^_*$/.test(part) ? '已删除的智能体' : part}_${day}_${clock}.txt`
}
