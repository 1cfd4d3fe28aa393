import { readTruthy } from '@/core/fields'
import { type JsonObject, readInt, readObjectList, readText, readTime } from '@/core/json'
import { parseUserTitle, readUserTitle, type UserTitle } from '@/shared/titles/userTitle'
import { formatClockTime, twoDigits } from '@/ui/text/times'

/** A title that the user has, had, or could win. */
export interface TitleAward extends UserTitle {
  readonly obtained: boolean
  /** Currently valid, so the user can wear it. */
  readonly active: boolean
  readonly equipped: boolean
  readonly acquiredCount: number
  /** When the user last won the title. */
  readonly settledAt: Date | undefined
}

export interface MyTitles {
  readonly titles: readonly TitleAward[]
  readonly worn: UserTitle | undefined
}

const readAward = (item: JsonObject): TitleAward => ({
  ...parseUserTitle(item),
  obtained: readTruthy(item.obtained),
  active: readTruthy(item.active),
  equipped: readTruthy(item.equipped),
  acquiredCount: readInt(item.acquired_count),
  settledAt: readTime(readText(item.settlement_date)),
})

export const readMyTitles = (object: JsonObject): MyTitles => ({
  titles: readObjectList(object.titles, readAward),
  worn: readUserTitle(object.equipped_title),
})

export const isVeteranTitle = ({ code }: Pick<UserTitle, 'code'>): boolean => code === 'veteran_player'

const dayText = (time: Date) => `${twoDigits(time.getMonth() + 1)}月${twoDigits(time.getDate())}日`

type Lasting = Pick<UserTitle, 'code' | 'validUntil'>

const isPermanent = (title: Lasting) =>
  title.validUntil ? title.validUntil.getFullYear() >= 2099 : isVeteranTitle(title)

export function titleValidityText(title: Lasting): string {
  if (isPermanent(title)) return '永久有效'
  const { validUntil: end } = title
  return `有效至 ${end ? `${dayText(end)} ${formatClockTime(end)}` : '未知'}`
}

/** Says how long the title is valid, when the user last won it, or how to get it. */
export function titleSourceText(title: TitleAward): string {
  if (!title.obtained) return isVeteranTitle(title) ? '由官方发放' : '等待解锁'
  return title.active ? titleValidityText(title) : `最近获得 ${title.settledAt ? dayText(title.settledAt) : '未知'}`
}

export function titleButtonLabel({ obtained, equipped, active }: TitleAward): string {
  if (!obtained) return '未获得'
  if (equipped) return '已佩戴'
  return active ? '佩戴' : '已过期'
}
