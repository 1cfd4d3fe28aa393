/*
 * Turns a record of the service into a like notice and decides which page it opens.
 * `readLikeNotice` first settles whether the content still exists, and only then asks `findPlace`
 * for the page.
 */
import { type JsonObject, readInt, readOptionalText, readTime, textOf } from '@/core/json'
import type { AppTarget } from '@/core/router'
import { isYes, type NoticePerson, readPerson } from './commentNotice'

/** Another user likes an agent, a post or a comment of the user. */
export interface LikeNotice {
  readonly id: string
  readonly person: NoticePerson
  readonly content: string
  readonly detail: string | undefined
  readonly createdAt: Date
  /** Whether the liked content still exists. */
  readonly available: boolean
  readonly place: AppTarget | undefined
}

/**
 * Only types 1, 2, 4 and 5 lead anywhere. Type 4 also needs a target type: "Story" with the id 5
 * gives '/storyComment' with story_id "5", while an unknown target type gives undefined.
 */
function findPlace(type: number, targetId: string, record: JsonObject): AppTarget | undefined {
  if (type === 1) return ['/modelInfo', targetId]
  if (type === 2 || type === 5) return ['/communityComment', targetId]
  const targetType = textOf(record.target_type).trim().toLowerCase()
  if (type !== 4) return undefined
  if (targetType === 'story') return ['/storyComment', { story_id: targetId }]
  const profile_type = textOf(record.profile_type) || 'casual'
  return targetType === 'model'
    ? ['/agentComment', { model_id: targetId, target_type: 'model', profile_type }]
    : undefined
}

export function readLikeNotice(record: JsonObject): LikeNotice {
  // Without a `target_available` field, a non-empty id counts as available. If the field is there
  // it decides alone, so 0 means gone even with an id. A missing type becomes -1 below, which
  // matches no page.
  const targetId = textOf(record.target_id)
  const available =
    record.target_available === undefined || record.target_available === null
      ? targetId !== ''
      : isYes(record.target_available)
  return {
    id: textOf(record.id),
    person: readPerson(record),
    // older notices contain product names that the app no longer uses
    content: textOf(record.content).replaceAll('闲聊智能体', '智能体').replaceAll('闲聊模式', '智能体'),
    detail: readOptionalText(record.detail),
    createdAt: readTime(record.create_time) ?? new Date(),
    available,
    place: available && targetId.trim() ? findPlace(readInt(record.type, -1), targetId, record) : undefined,
  }
}
