/*
 * Recognizes requests for a reminder in Chinese chat messages and turns them into cards.
 * `asksForReminder` is the test, and `writeReminder` takes the title from the words after "叫我" or
 * "提醒我" and the time from `readMoment`. That one prefers a delay such as "二十五分钟后" to a time of
 * day, and falls back to a usual hour. Days are counted in China's time zone.
 */
import { chinaDate, chinaDay, writeChinaTime } from '@/core/chinaTime'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
const NUMBER = '\\d{1,2}|[零一二两三四五六七八九十]{1,3}'
/**
 * "一刻" has to come before the numerals, or else its "一" would be read as one minute.
 */
const CLOCK = new RegExp(`(${NUMBER})(?:点|[:：](?=\\d))钟?(半|一刻|${NUMBER})?`)
const AFTER = new RegExp(`(半|${NUMBER})个?(半)?(分钟|小时|钟头)(?:以|之)?后`)
const WEEKDAY = /(下?)个?(?:周|星期|礼拜)([一二三四五六日天])/

/** Accepts "明天七点叫我起床" and "提醒我带伞", but not "他们都叫我阿明" or "谢谢你提醒我". */
export const asksForReminder = (text: string): boolean =>
  /(?<!谢.{0,4})提醒我(?!了)/.test(text) ||
  (/叫我/.test(text) && (CLOCK.test(text) || AFTER.test(text) || /叫我(起床|醒)/.test(text)))

/** Reads "7", "七" and "二十五". */
function readNumber(word: string): number {
  if (/^\d/.test(word)) return Number(word)
  const digit = (sign = '') => '零一二三四五六七八九'.indexOf(sign.replace('两', '二'))
  const [tens, ones] = word.split('十')
  if (ones === undefined) return digit(word)
  // "十二" splits into "" and "二", which makes 1 * 10 + 2. "二十" makes 2 * 10 + 0.
  return (tens ? digit(tens) : 1) * 10 + (ones ? digit(ones) : 0)
}

function readMoment(text: string, now: number, usual: string): number {
  const [, amount, half, unit] = AFTER.exec(text) ?? []
  if (amount) {
    // "一个半小时后" has the amount "一" and a separate half: 1.5 * 60 minutes. In "半小时后", the half is
    // the amount itself.
    const count = (amount === '半' ? 0.5 : readNumber(amount)) + (half ? 0.5 : 0)
    return now + count * (unit === '分钟' ? 1 : 60) * MINUTE
  }
  const [, hourWord = '', minuteWord = '零'] = CLOCK.exec(text) ?? CLOCK.exec(usual) ?? []
  const named = readNumber(hourWord)
  const isEvening = /晚/.test(text)
  // "今晚十二点" is hour 24, the midnight that ends the day, and "晚上8点" is 20.
  const hour =
    isEvening && named % 12 === 0 ? 24 : named < 12 && (isEvening || /下午|傍晚/.test(text)) ? named + 12 : named
  const minute = { 半: 30, 一刻: 15 }[minuteWord] ?? readNumber(minuteWord)
  // people who are still up after midnight say "明天" for the day that has already begun
  const today = now - 5 * 60 * MINUTE
  const [, next, weekday] = WEEKDAY.exec(text) ?? []
  // From a Thursday (3), "周五" is 4 - 3 = 1 day away, and "下周一" is 0 - 3 + 7 = 4.
  const days = weekday
    ? // day 0 was a Thursday
      '一二三四五六日'.indexOf(weekday.replace('天', '日')) - ((chinaDay(today) + 3) % 7) + (next ? 7 : 0)
    : text.includes('后天')
      ? 2
      : Number(text.includes('明'))
  const time = Date.parse(`${chinaDate(today + days * DAY)}T00:00:00+08:00`) + (hour * 60 + minute) * MINUTE
  // A moment that has passed moves on by a week if a weekday was named, otherwise by a day.
  return time > now ? time : time + (weekday ? 7 : 1) * DAY
}

/** Makes the card for a message: an alarm for "明天七点叫我起床", an event for "周五下午三点提醒我开会". */
export function writeReminder(text: string, now: number) {
  const kind = text.includes('叫我') ? 'alarm' : 'event'
  const wish = /(?:叫|提醒)我(?:一下|一声)?([^，。！？,.!?～~]*)/
    .exec(text)?.[1]
    ?.replace(/[吧啊哦呀]$/, '')
    .trim()
  // The match is an empty string for "二十五分钟后叫我", so this needs `||` instead of `??`.
  const title = wish || (kind === 'alarm' ? '起床' : '提醒')
  return {
    type: 'REMINDER',
    kind,
    title,
    time: writeChinaTime(readMoment(text, now, kind === 'alarm' ? '7:30' : '19:00'))
      .slice(0, 19)
      .replace('T', ' '),
    note: title === '起床' ? '再赖五分钟也可以' : '别又忘了',
  }
}
