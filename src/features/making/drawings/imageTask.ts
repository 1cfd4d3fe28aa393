/*
 * Turns the service's JSON into an ImageTask and supplies the Chinese texts for its status and
 * failure. Several fields are accepted in camel case or snake case, and apart from the id, missing
 * values get a fallback.
 */
import { parseTime } from '@/core/chinaTime'
import { pickTextOr } from '@/core/fields'
import { type JsonObject, readInt, readText, textOf } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type PaidTaskRecord, readTaskStatus, type TaskStatus } from '@/shared/paidTasks'

/** A picture that the service draws from a description. */
export interface ImageTask extends PaidTaskRecord {
  readonly prompt: string
  /**
   * Picking and saving do nothing while this is empty.
   */
  readonly imageUrl: string
  readonly errorMessage: string
  /** The price was refunded. */
  readonly isRefunded: boolean
  /**
   * The time of reading if the service sent none or it can't be parsed.
   */
  readonly createTime: Date
}

export const readImageTask = (object: JsonObject): ImageTask => ({
  id: requireId(object.id, '生图任务返回格式异常'),
  prompt: readText(object.prompt),
  // an unknown status counts as queued
  status: readTaskStatus(textOf(object.status), 'queued'),
  energyCost: readInt(object.energyCost ?? object.energy_cost),
  imageUrl: pickTextOr(object, ['imageUrl', 'image_url']),
  errorMessage: pickTextOr(object, ['errorMessage', 'error_message']),
  isRefunded: pickTextOr(object, ['energyStatus', 'energy_status']).toUpperCase() === 'REFUNDED',
  createTime: parseTime(readText(object.createTime ?? object.create_time)) ?? new Date(),
})

const STATUS_LABELS: Record<TaskStatus, string> = {
  queued: '排队中',
  running: '正在生成',
  succeeded: '已完成',
  failed: '生成失败',
  cancelled: '已取消',
}
export const imageStatusLabel = ({ status }: ImageTask): string => STATUS_LABELS[status]

/**
 * The service's own message wins. Without one, a refunded task that cost 35 reads "35 能量已退回", and
 * a cost of 0 is shown as 20.
 */
export const imageFailureText = ({ errorMessage, isRefunded, energyCost }: ImageTask): string =>
  errorMessage || (isRefunded ? `生成失败，${energyCost || 20} 能量已退回` : '图片生成失败')
