/*
 * Describes an agent in the ranking and reads it from the service's JSON. Missing fields become
 * empty texts or zeros rather than undefined, so the rows can show a partly filled record.
 */
import { type JsonObject, parseWhole, readRawText, textOf } from '@/core/json'

export type RankingPeriod = 'week' | 'month' | 'all'

export interface RankedAgent {
  /**
   * Empty when the service leaves it out; the row then can't be tapped.
   */
  readonly agentId: string
  /** 0 when it is not known. */
  readonly rank: number
  readonly name: string
  readonly avatarUrl: string
  readonly authorName: string
  /** As formatted by the service. */
  readonly activity: string
}

export const readRankedAgent = (fields: JsonObject): RankedAgent => ({
  agentId: textOf(fields.model_id),
  rank: parseWhole(textOf(fields.rank)) ?? 0,
  name: textOf(fields.model_name),
  avatarUrl: textOf(fields.avatar_url),
  authorName: textOf(fields.author_name),
  activity: readRawText(fields.activity_value, '0'),
})
