/** Who says a line of an agent's chat, by the role that it is stored with. */
export function exportSpeakerLabel(role: string, agentName: string): string {
  if (role === 'user') return '我'
  if (role === 'giftsay') return '我（送礼）'
  return role === 'realSay' ? `${agentName}（真心话）` : agentName
}

/** Everything but the user's own words. */
export const isAiRole = (role: string): boolean => role !== 'user' && role !== 'giftsay'

const twoDigits = (number: number) => String(number).padStart(2, '0')

/** "2024-03-05 09:07", as the user's clock has it; empty without a time. */
export function formatExportTime(time: Date | undefined): string {
  if (!time) return ''
  const day = [time.getFullYear(), twoDigits(time.getMonth() + 1), twoDigits(time.getDate())].join('-')
  return `${day} ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`
}
