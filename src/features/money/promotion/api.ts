/*
 * Loads the user's promotion videos and submits new ones. Answers are turned into typed records
 * here, so the rest of the feature never sees the service's field names or its status numbers.
 */
import { apiGet, apiPost, askList, raisingCall } from '@/core/api'
import { asJsonObject, type JsonObject, readInt, readObjectList, readText, readTime } from '@/core/json'

export type PromoVideoStatus = 'pending' | 'rewarded' | 'rejected'

export interface PromoVideoRecord {
  readonly id: string
  readonly videoUrl: string
  readonly status: PromoVideoStatus
  /** Why it was rejected. */
  readonly reason: string
  /**
   * If undefined, the list shows no age for the record.
   */
  readonly createdAt: Date | undefined
}

export interface PromoVideoSummary {
  readonly records: readonly PromoVideoRecord[]
  /**
   * Compared with `DAILY_PROMO_LIMIT` to lock the form and to stop a submission.
   */
  readonly submittedToday: number
}

export const DAILY_PROMO_LIMIT = 2

/**
 * Type 0 is pending and 1 is rewarded. Any other number counts as rejected, and so does a missing
 * type, which is read as -1 and thus can't pass for pending.
 */
const readRecord = (item: JsonObject): PromoVideoRecord => {
  const type = readInt(item.type, -1)
  return {
    id: readText(item.id),
    videoUrl: readText(item.video_url),
    status: type === 0 ? 'pending' : type === 1 ? 'rewarded' : 'rejected',
    reason: readText(item.result),
    createdAt: readTime(item.create_time),
  }
}

/**
 * The count comes from the first record, so an empty list has none to offer and `readInt` gets
 * undefined.
 */
export async function fetchPromoVideos(): Promise<PromoVideoSummary> {
  const data = await askList('上传记录加载失败，请稍后重试', apiGet('/user/getVideo'))
  // each record repeats today's count
  return { records: readObjectList(data, readRecord), submittedToday: readInt(asJsonObject(data[0])?.day_submit) }
}

/**
 * The screenshot must be uploaded before, as its address is sent along. A refusal throws.
 */
export async function submitPromoVideo(videoUrl: string, screenshotUrl: string): Promise<void> {
  const call = apiPost('/user/uploadVideo', { body: { video_url: videoUrl, image: screenshotUrl } })
  await raisingCall('提交失败，请稍后重试', call)
}
