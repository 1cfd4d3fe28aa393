import { type JsonObject, readText, textOf } from '@/core/json'
import { requireId } from '@/core/requireId'
import type { PaidTaskRecord, TaskStatus } from '@/shared/paidTasks'

/** A picture that the service sets in motion. */
export interface VideoTask extends PaidTaskRecord {
  readonly videoUrl: string
  readonly coverUrl: string
  readonly sourceUrl: string
  readonly errorMessage: string
  /** It stands in the material library. */
  readonly isSaved: boolean
}

const STATUSES: Record<string, TaskStatus> = {
  RUNNING: 'running',
  SUCCEEDED: 'succeeded',
  FAILED: 'failed',
  CANCELED: 'cancelled',
}

export function readVideoTask(object: JsonObject): VideoTask {
  const sourceUrl = readText(object.source_image_url)
  return {
    id: requireId(object.task_id),
    status: STATUSES[textOf(object.status)] ?? 'queued',
    // paid in coins
    energyCost: 0,
    videoUrl: readText(object.video_url),
    // an empty one is the service's own word that there is none
    coverUrl: readText(object.cover_url ?? sourceUrl),
    sourceUrl,
    errorMessage: readText(object.error_message),
    isSaved: object.saved === true,
  }
}

/** What a clip costs, in copper coins. */
export interface VideoPrice {
  readonly cost: number
  readonly coins: number
}

export const MOTIONS = [
  '轻轻微笑，眨眨眼',
  '发丝和衣角随风飘动',
  '慢慢转头看向镜头',
  '抬手挥手打招呼',
  '镜头缓慢推近',
  '低头害羞地笑',
] as const

export const LONGEST_PROMPT = 300

/** The text with one more motion; as it was when that would be too long. */
export function addMotion(prompt: string, motion: string): string {
  const text = prompt.trim()
  const longer = text === '' || text === motion ? motion : `${text}，${motion}`
  return longer.length > LONGEST_PROMPT ? prompt : longer
}
