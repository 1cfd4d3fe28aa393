import { formatClockTime, formatDate } from '@/ui/text/times'

/** Who says a line of an agent's chat, by the role that it is stored with. */
export function exportSpeakerLabel(role: string, agentName: string): string {
  if (role === 'user') return '我'
  if (role === 'giftsay') return '我（送礼）'
  return role === 'realSay' ? `${agentName}（真心话）` : agentName
}

/** Everything but the user's own words. */
export const isAiRole = (role: string): boolean => role !== 'user' && role !== 'giftsay'

/** "2024-03-05 09:07", as the user's clock has it; empty without a time. */
export const formatExportTime = (time: Date | undefined): string =>
  time ? `${formatDate(time)} ${formatClockTime(time)}` : ''

/** What a phone allows in a file's name, and no longer than it allows. */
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
