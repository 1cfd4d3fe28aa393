import type { EditValue, TextInputFormatter } from '@/ui/form/formatters'

/** In yuan. */
export const PRESET_AMOUNTS: readonly number[] = [1, 6, 12, 30, 100]

const COINS_PER_YUAN = 100

/** Only allows an amount of money: digits, one decimal point, two decimals, nine characters in total. */
export class MoneyFormatter implements TextInputFormatter {
  formatEdit(_before: EditValue, after: EditValue): EditValue {
    // a Chinese keyboard may type "0。5", which must not become 5
    const keep = (text: string) => text.replace(/[。．]/g, '.').replace(/[^\d.]/g, '')
    const text = (/^\d*\.?\d{0,2}/.exec(keep(after.text))?.[0] ?? '').slice(0, 9)
    return { text, caret: Math.min(keep(after.text.slice(0, after.caret)).length, text.length) }
  }
}

export function parseCustomAmount(text: string): number | undefined {
  if (!/^(\d+\.?\d{0,2}|\.\d{1,2})$/.test(text.trim())) return undefined
  return Number(text) || undefined
}

export const isDoubled = (amount: number, doubledAmounts: ReadonlySet<number>): boolean => doubledAmounts.has(amount)

export const coinsFor = (amount: number, doubled: boolean): number =>
  Math.round(amount * COINS_PER_YUAN) * (doubled ? 2 : 1)

/** As the service expects it in an order: "6" or "0.50". */
export const formatRechargePrice = (amount: number): string =>
  Number.isInteger(amount) ? String(amount) : amount.toFixed(2)

/** The position of a preset amount, counted from 1, or 0 for other amounts. */
export const rechargeTierType = (amount: number): number => PRESET_AMOUNTS.indexOf(amount) + 1
