import { asJsonObject, type JsonObject, readInt, readObjectList, readRawText, textOf } from '@/core/json'

/**
 * The kinds of endings, in the order of the gallery. Secret and hidden endings have the same label and different marks.
 */
export const ENDING_KINDS = [
  { key: 'HAPPY', label: '圆满结局', mark: 'HE', color: '#ffb35c' },
  { key: 'BITTERSWEET', label: '遗憾结局', mark: 'BE', color: '#8fa8ff' },
  { key: 'OPEN', label: '开放结局', mark: 'OE', color: '#5fd0b5' },
  { key: 'SECRET', label: '隐藏结局', mark: 'SE', color: '#ff7aa8' },
  { key: 'GOOD', label: '好结局', mark: 'GOOD', color: '#ffb35c' },
  { key: 'NORMAL', label: '普通结局', mark: 'END', color: '#5fd0b5' },
  { key: 'BAD', label: '坏结局', mark: 'BAD', color: '#8fa8ff' },
  { key: 'HIDDEN', label: '隐藏结局', mark: 'HIDE', color: '#ff7aa8' },
] as const

export type EndingKind = (typeof ENDING_KINDS)[number]

const [, , OPEN_ENDING] = ENDING_KINDS

/** An unknown kind counts as an open ending. */
export function endingKindFor(value: unknown): EndingKind {
  const wanted = textOf(value).trim().toUpperCase()
  return ENDING_KINDS.find(({ key }) => key === wanted) ?? OPEN_ENDING
}

/** An ending that a save has reached. */
export interface StoryEnding {
  readonly kind: EndingKind
  readonly title: string
  readonly summary: string
  /** A game's grade, such as "S". */
  readonly rating: string | undefined
  readonly review: string | undefined
}

const readNote = (value: unknown) => textOf(value).trim() || undefined

export function readStoryEnding(value: unknown): StoryEnding | undefined {
  const object = asJsonObject(value)
  if (!object || !textOf(object.kind).trim()) return undefined
  return {
    kind: endingKindFor(object.kind),
    title: readRawText(object.title),
    summary: readRawText(object.summary),
    rating: readNote(object.rating),
    review: readNote(object.review),
  }
}

/** The user's place among those who have reached an ending, and the percentage of all players who have. */
export interface EndingRank {
  readonly rank: number
  readonly percent: number
}

export function readEndingRank(value: unknown): EndingRank | undefined {
  const object = asJsonObject(value)
  if (!object || Object.keys(object).length === 0) return undefined
  const percent = Number(textOf(object.percent).trim())
  return { rank: readInt(object.rank, 1), percent: Number.isFinite(percent) ? percent : 0 }
}

/** Returns a text such as "你是第 3 位走到「天亮」的旅人…". It is empty if the service doesn't count. */
export function endingReachLine({ title, kind }: StoryEnding, reached: EndingRank | undefined): string {
  if (!reached) return ''
  const share = reached.percent.toFixed(1).replace(/\.0$/, '')
  return `你是第 ${reached.rank} 位走到「${title.trim() || kind.label}」的旅人，全站 ${share}% 玩家到过这里`
}

/** How many players have reached each kind of ending of a story. */
export interface EndingsSummary {
  readonly totalPlayers: number
  readonly playersByKind: ReadonlyMap<EndingKind['key'], number>
  /** The endings that the user has reached. */
  readonly mine: readonly StoryEnding[]
}

export const NO_ENDINGS: EndingsSummary = { totalPlayers: 0, playersByKind: new Map(), mine: [] }

export function readEndingsSummary(value: unknown): EndingsSummary {
  const object: JsonObject = asJsonObject(value) ?? {}
  return {
    totalPlayers: readInt(object.players),
    playersByKind: new Map(
      readObjectList(object.endings, ({ kind, players }) => [endingKindFor(kind).key, readInt(players)]),
    ),
    mine: readObjectList(object.mine, readStoryEnding).filter((ending) => ending !== undefined),
  }
}
