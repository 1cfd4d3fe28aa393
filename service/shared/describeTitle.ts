/*
 * Lists the titles and turns the code stored with a person into fields for the API.
 * `describeTitle` makes the complete object, and `titleFields` cuts it down to three fields for
 * spreading into a post or comment.
 */
import type { Person } from '../world/records'

export const TITLES = [
  { code: 'daily_champion', name: '日榜第一', rank: 1, description: '单日活跃贡献榜第 1 名' },
  { code: 'daily_runner_up', name: '日榜第二', rank: 2, description: '单日活跃贡献榜第 2 名' },
  { code: 'daily_third_place', name: '日榜第三', rank: 3, description: '单日活跃贡献榜第 3 名' },
  { code: 'daily_recharge_champion', name: '鎏光天冠', rank: 1, description: '单日充值榜第 1 名' },
  { code: 'daily_recharge_runner_up', name: '月银华章', rank: 2, description: '单日充值榜第 2 名' },
  { code: 'daily_recharge_third_place', name: '星辉礼赞', rank: 3, description: '单日充值榜第 3 名' },
  { code: 'veteran_player', name: '老玩家', rank: 0, description: '感谢你从很早以前就在这里' },
] as const

/** The title that a person wears, or null. */
export function describeTitle(person: Person | undefined) {
  // A code that isn't in the list has the same result as no title at all: null.
  const title = TITLES.find(({ code }) => code === person?.title)
  if (!person || !title) return null
  const { code, name, rank, description } = title
  // The award id joins person and code, for example `7-daily_champion` for the person with id 7.
  return { award_id: `${person.id}-${code}`, title_code: code, title_name: name, title_rank: rank, description }
}

/** The fields for a person's title in posts and comments. */
export function titleFields(person: Person | undefined) {
  const title = describeTitle(person)
  // The empty object adds no keys when it is spread, so people without a title have no title
  // fields rather than null ones.
  return title ? { title_code: title.title_code, title_name: title.title_name, title_rank: title.title_rank } : {}
}
