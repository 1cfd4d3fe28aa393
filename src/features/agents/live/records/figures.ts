import { twoDigits } from '@/ui/text/times'

/** Writes "9999", "1.0万" and "12.3万". Unlike elsewhere, "1.0万" keeps its decimal. */
export const formatLiveCount = (count: number): string =>
  count < 10_000 ? String(count) : `${(count / 10_000).toFixed(1)}万`

const split = (milliseconds: number) => {
  const seconds = Math.max(0, Math.floor(milliseconds / 1000))
  return [Math.floor(seconds / 60), seconds % 60] as const
}

/** Writes a duration as "02:05". Two hours are "120:00". */
export function countdownText(milliseconds: number): string {
  const [minutes, seconds] = split(milliseconds)
  return `${twoDigits(minutes)}:${twoDigits(seconds)}`
}

/** Writes a duration as "59:59" or, from an hour on, as "1:00:00". */
export function elapsedText(milliseconds: number): string {
  const [minutes, seconds] = split(milliseconds)
  if (minutes < 60) return `${twoDigits(minutes)}:${twoDigits(seconds)}`
  return `${Math.floor(minutes / 60)}:${twoDigits(minutes % 60)}:${twoDigits(seconds)}`
}
