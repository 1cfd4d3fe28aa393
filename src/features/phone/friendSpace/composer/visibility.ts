import { asJsonObject, textOf } from '@/core/json'

/** Which agents can see a post and react to it. */
export interface Visibility {
  readonly mode: 'all' | 'selected' | 'none'
  readonly chosenIds: readonly string[]
}

export const MOST_CHOSEN = 100
export const EVERYBODY: Visibility = { mode: 'all', chosenIds: [] }

/** Reads the visibility of a stored draft. */
export function readVisibility(value: unknown): Visibility {
  const { mode, chosenIds } = asJsonObject(value) ?? {}
  if (mode !== 'selected' && mode !== 'none') return EVERYBODY
  return { mode, chosenIds: Array.isArray(chosenIds) ? chosenIds.map(textOf) : [] }
}

export const describeVisibility = ({ mode, chosenIds }: Visibility): string =>
  ({ all: '全部智能体好友可见', selected: `仅 ${chosenIds.length} 位智能体可见`, none: '不给智能体看' })[mode]

/** The value for the request, where undefined means all friends. */
export const visibleIdsOf = ({ mode, chosenIds }: Visibility): readonly string[] | undefined =>
  ({ all: undefined, selected: chosenIds, none: [] })[mode]
