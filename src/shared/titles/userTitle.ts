import { pickInt, pickText, pickTextOr, pickTime } from '@/core/fields'
import { asJsonObject, type JsonObject } from '@/core/json'

/** A title that a user has won in the rankings or got for long use. It is shown beside the name. */
export interface UserTitle {
  readonly awardId: string
  readonly code: string
  readonly name: string
  readonly description: string
  /** The path of a picture in the app's own files. */
  readonly image: string
  readonly rank: number
  readonly validUntil: Date | undefined
}

const pictureOf = (name: string) => `assets/images/titles/${name}.png`

const THIRD_PLACE = pictureOf('daily-third-place-gpt-image-2')

type KnownTitle = Pick<UserTitle, 'name' | 'rank' | 'image'>

const KNOWN_TITLES = new Map<string, KnownTitle>([
  ['daily_champion', { name: '日榜第一', rank: 1, image: pictureOf('daily-champion-gpt-image-2') }],
  ['daily_runner_up', { name: '日榜第二', rank: 2, image: pictureOf('daily-runner-up-gpt-image-2') }],
  ['daily_third_place', { name: '日榜第三', rank: 3, image: THIRD_PLACE }],
  ['daily_recharge_champion', { name: '鎏光天冠', rank: 1, image: pictureOf('daily-recharge-champion-gpt-image-2') }],
  ['daily_recharge_runner_up', { name: '月银华章', rank: 2, image: pictureOf('daily-recharge-runner-up-gpt-image-2') }],
  [
    'daily_recharge_third_place',
    { name: '星辉礼赞', rank: 3, image: pictureOf('daily-recharge-third-place-gpt-image-2') },
  ],
  ['veteran_player', { name: '老玩家', rank: 0, image: pictureOf('veteran-player') }],
])

/** If the app knows the code, it uses its own name, rank and picture instead of the service's. */
export function parseUserTitle(object: JsonObject): UserTitle {
  const code = pickTextOr(object, ['title_code', 'code'])
  const known = KNOWN_TITLES.get(code)
  return {
    awardId: pickTextOr(object, ['award_id', 'id']),
    code,
    name: known?.name ?? pickTextOr(object, ['title_name', 'name']),
    description: pickTextOr(object, ['title_description', 'description']),
    image: known?.image ?? pickTextOr(object, ['title_image_key', 'image_asset'], THIRD_PLACE),
    rank: known?.rank ?? pickInt(object, ['rank_no', 'title_rank', 'rank']) ?? 0,
    validUntil: pickTime(object, ['valid_until', 'title_valid_until']),
  }
}

/** Reads a title from an object of its own, such as "equipped_title" of a profile. */
export function readUserTitle(value: unknown): UserTitle | undefined {
  const object = asJsonObject(value)
  const title = object && parseUserTitle(object)
  return title?.code && title.name ? title : undefined
}

/** Reads the title of a post, a comment or a person, whose records contain its fields directly. */
export function readTitleFromRecord(record: JsonObject): UserTitle | undefined {
  return pickText(record, ['title_code']) ? parseUserTitle(record) : undefined
}

export interface TitleBadgeStyle {
  readonly text: string
  readonly background: string
  readonly border: string
}

export function titleBadgeStyle(title: Pick<UserTitle, 'code' | 'rank'>): TitleBadgeStyle {
  if (title.code === 'veteran_player') return { text: '#f8dfa6', background: '#2a1e0c2e', border: '#d4a24cb3' }
  if (title.rank === 1) return { text: '#f4fbff', background: '#15293e24', border: '#8ed5ffb3' }
  if (title.rank === 2) return { text: '#e8f4ff', background: '#131f3024', border: '#6faedb99' }
  return { text: '#d9ecff', background: '#111a2724', border: '#577f9f99' }
}
