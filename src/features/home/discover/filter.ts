/*
 * Holds what the user has chosen for the square, its filter and sort order, along with the tags on
 * offer. Each is a holder wrapped in perUser, so one user's choices don't reach the next. The
 * union types come from the constant arrays, which keeps the options and the types in step.
 */
import { asyncHolder, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import type { CardType } from '@/shared/records/kinds'
import { fetchDiscoveryTags } from './api'

export const GENDERS = ['全部', '男', '女'] as const

export interface AgentFilter {
  /** Undefined for all kinds. */
  readonly cardType: CardType | undefined
  readonly gender: (typeof GENDERS)[number]
  /** The tag's name; undefined for all. */
  readonly tag: string | undefined
}

export const noFilter: AgentFilter = { cardType: undefined, gender: '全部', tag: undefined }

/**
 * "No filter" is '全部' for the gender but undefined for the other two. The sort order doesn't
 * count.
 */
export const hasActiveFilter = ({ cardType, gender, tag }: AgentFilter): boolean =>
  cardType !== undefined || gender !== '全部' || tag !== undefined

export const SQUARE_SORTS = [
  { value: 'recommend', label: '推荐' },
  { value: 'latest', label: '最新' },
  { value: 'hot', label: '最热' },
] as const

export type SquareSort = (typeof SQUARE_SORTS)[number]['value']

/** Kept when the page is closed. */
export const agentFilter = perUser(() => stateHolder(noFilter))
export const squareSort = perUser(() => stateHolder<SquareSort>('recommend'))

export const discoveryTags = perUser(() => asyncHolder(fetchDiscoveryTags))
