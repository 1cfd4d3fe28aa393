import { type JsonObject, readInt, readRawText, readTime, textOf } from '@/core/json'
import { formatCompactCount } from '@/ui/text/formatCompactCount'

export interface StorySummary {
  readonly storyId: string
  readonly authorName: string
  readonly title: string
  readonly coverUrl: string
  readonly introduction: string
  /** "PUBLISHED", "PENDING_REVIEW", "REJECTED" or "DRAFT". */
  readonly status: string
  /** The number of characters in the story. */
  readonly participantCount: number
  readonly playCount: number
  readonly updatedAt: Date | undefined
  /** Why it was rejected. */
  readonly reviewReason: string
}

export const parseStorySummary = (object: JsonObject): StorySummary => ({
  storyId: textOf(object.story_id),
  authorName: readRawText(object.author_name, '匿名作者'),
  title: readRawText(object.title, '未命名故事'),
  coverUrl: textOf(object.cover_url),
  introduction: textOf(object.introduction),
  status: readRawText(object.status, 'DRAFT'),
  participantCount: readInt(object.participant_count),
  playCount: readInt(object.play_count),
  updatedAt: readTime(object.update_time),
  reviewReason: textOf(object.review_reason),
})

/** Writes a count as "999", "1.5千" or "1.2万". */
export const formatStoryCount = (count: number): string => formatCompactCount(count, '千', '万')
