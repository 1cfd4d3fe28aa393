import { readMapList } from '@/core/fields'
import { type JsonObject, readText } from '@/core/json'

export interface Bill {
  readonly title: string
  readonly subtitle: string
  /** As formatted by the service, such as "-28.00". */
  readonly amount: string
  readonly time: string
  readonly note: string
  readonly isWarning: boolean
  readonly isIncome: boolean
}

/** Income begins with a plus sign. Everything else is an expense, with or without a sign. */
const isIncome = (text: string) => text.trimStart().startsWith('+')

/** Positive for income, negative for expenses, undefined if the text contains no number. */
export function parseBillAmount(text: string): number | undefined {
  const [found] = /\d{1,3}(?:,\d{3})+(?:\.\d+)?|\d+(?:\.\d+)?/.exec(text) ?? []
  if (found === undefined) return undefined
  const amount = Number(found.replaceAll(',', ''))
  return isIncome(text) ? amount : -amount
}

const readBill = (fields: JsonObject): Bill => ({
  title: readText(fields.title),
  subtitle: readText(fields.subtitle),
  amount: readText(fields.trailing),
  time: readText(fields.time),
  note: readText(fields.note),
  isWarning: readText(fields.tone) === 'warn',
  isIncome: isIncome(readText(fields.trailing)),
})

export function readBills(payload: JsonObject) {
  const bills = readMapList(payload.rows).map(readBill)
  const sum = (sign: 1 | -1) =>
    bills.reduce((total, { amount }) => total + Math.max(0, sign * (parseBillAmount(amount) ?? 0)), 0)
  return { bills, spent: sum(-1).toFixed(2), earned: sum(1).toFixed(2) }
}
