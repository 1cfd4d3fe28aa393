import { readMapList } from '@/core/fields'
import { type JsonObject, readInt, readText, readTime } from '@/core/json'
import { formatClockTime, formatDate } from '@/ui/text/times'

/** One rejection of an agent, with the author's appeal. */
export interface ReviewRecord {
  readonly id: string
  readonly reason: string
  readonly appeal: string
  /** 1 for the first rejection. */
  readonly attempt: number
  readonly reviewer: string
  readonly rejectedAt: Date | undefined
  readonly appealedAt: Date | undefined
}

const BY_MACHINE = 'AI审核未通过：'

function readRecord(reject: JsonObject, appeal: JsonObject | undefined, attempt: number): ReviewRecord {
  const content = readText(reject.content)
  const isByMachine = content.startsWith(BY_MACHINE)
  return {
    id: readText(reject.id, `review_${String(attempt).padStart(3, '0')}`),
    reason: isByMachine ? content.slice(BY_MACHINE.length) : content,
    appeal: readText(appeal?.content),
    attempt,
    reviewer: isByMachine ? 'AI 自动审核' : '人工审核员',
    rejectedAt: readTime(reject.create_time),
    appealedAt: readTime(appeal?.create_time),
  }
}

/**
 * Turns the log of rejections and appeals into records, newest first. Entries are sorted by time. Their order numbers
 * only decide if times are missing or equal, because they can also run backwards.
 */
export function readReviewRecords(log: readonly unknown[]): ReviewRecord[] {
  const all = readMapList(log).filter(({ type }) => type === 'reject' || type === 'appeal')
  const timeOf = (entry: JsonObject) => readTime(entry.create_time)?.getTime()
  const hasTimes = all.every((entry) => timeOf(entry) !== undefined)
  const entries = all.sort(
    (one, other) =>
      (hasTimes ? Number(timeOf(one)) - Number(timeOf(other)) : 0) || readInt(one.order) - readInt(other.order),
  )
  const records: ReviewRecord[] = []
  for (const [place, entry] of entries.entries()) {
    if (entry.type !== 'reject') continue
    const rest = entries.slice(place + 1)
    const end = rest.findIndex(({ type }) => type === 'reject')
    // if there are several appeals, the last one counts
    const appeal = rest.slice(0, end < 0 ? undefined : end).at(-1)
    records.push(readRecord(entry, appeal, records.length + 1))
  }
  return records.reverse()
}

/** Writes a time as "2024-03-07 09:05", in the user's time zone. */
export const formatReviewTime = (time: Date | undefined): string =>
  time ? `${formatDate(time)} ${formatClockTime(time)}` : '时间未知'
