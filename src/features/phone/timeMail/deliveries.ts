import type { IconName } from '@/ui/Icon'

interface DeliveryOption {
  readonly label: string
  readonly hint: string
  readonly icon: IconName
  /** How many days ahead it is. The service limits this. */
  readonly days: number
  readonly moment?: (now: Date) => Date
}

const daysLater = (days: number, hour: number) => (now: Date) =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour)

export const DELIVERIES = {
  NOW: { label: '现在', hint: '立即送达', icon: 'send', days: 0 },
  TOMORROW: { label: '明早', hint: '08:00', icon: 'wb_sunny', days: 1, moment: daysLater(1, 8) },
  THREE_DAYS: { label: '三天后', hint: '20:00', icon: 'nightlight', days: 3, moment: daysLater(3, 20) },
  WEEK: { label: '一周后', hint: '09:00', icon: 'date_range', days: 7, moment: daysLater(7, 9) },
  MONTH: {
    label: '一个月',
    hint: '未来来信',
    icon: 'auto_awesome',
    days: 31,
    // if the next month doesn't have this day, it is a day in the month after
    moment: (now) => new Date(now.getFullYear(), now.getMonth() + 1, now.getDate(), 9),
  },
} satisfies Record<string, DeliveryOption>

export type DeliveryCode = keyof typeof DELIVERIES

export const DELIVERY_CODES = Object.keys(DELIVERIES) as DeliveryCode[]

export const deliveryMoment = (code: DeliveryCode, now = new Date()): Date => {
  const option: DeliveryOption = DELIVERIES[code]
  return option.moment?.(now) ?? now
}
