import { type JsonObject, readText, textOf } from '@/core/json'
import { requireId } from '@/core/requireId'
import type { PaidTaskRecord, TaskStatus } from '@/shared/paidTasks'

/** A clip that the service makes from a picture. */
export interface VideoTask extends PaidTaskRecord {
  readonly videoUrl: string
  readonly coverUrl: string
  readonly sourceUrl: string
  readonly errorMessage: string
  /** The clip is in the material library. */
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
    // clips are paid in coins
    energyCost: 0,
    videoUrl: readText(object.video_url),
    // an empty URL means that there is no cover
    coverUrl: readText(object.cover_url ?? sourceUrl),
    sourceUrl,
    errorMessage: readText(object.error_message),
    isSaved: object.saved === true,
  }
}

/** The price of a clip and the user's balance, in copper coins. */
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

/** Adds a motion to the text. Returns the text unchanged if it would get too long. */
export function addMotion(prompt: string, motion: string): string {
  const text = prompt.trim()
  const longer = text === '' || text === motion ? motion : `${text}，${motion}`
  return longer.length > LONGEST_PROMPT ? prompt : longer
}
