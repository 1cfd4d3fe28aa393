/*
 * Reads the task of writing a snapshot from the service's answer, and words its failure for the
 * user. Several fields are accepted in camel case and snake case, so the rest of the code sees a
 * single form.
 */
import { pickTextOr } from '@/core/fields'
import { type JsonObject, readInt, readText, readTime } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type PaidTaskRecord, readTaskStatus } from '@/shared/paidTasks'

export const NO_TASK = '服务器未返回查手机任务'

/** The task of writing a snapshot. */
export interface InspectionTask extends PaidTaskRecord {
  /** The id of the snapshot. */
  readonly resultId: string
  readonly isRefunded: boolean
  readonly errorMessage: string
  readonly createTime: Date
}

export const readInspectionTask = (object: JsonObject): InspectionTask => ({
  id: requireId(object.id, NO_TASK),
  status: readTaskStatus(readText(object.status), 'queued'),
  energyCost: readInt(object.energyCost ?? object.energy_cost),
  resultId: pickTextOr(object, ['snapshotId', 'snapshot_id']),
  isRefunded: pickTextOr(object, ['energyStatus', 'energy_status']).toUpperCase() === 'REFUNDED',
  errorMessage: pickTextOr(object, ['errorMessage', 'error_message']),
  createTime: readTime(object.createTime ?? object.create_time) ?? new Date(),
})

/**
 * The service's own message wins. Otherwise a refunded task with a cost above 0 gave back energy,
 * and one with a cost of 0 gave back the free turn.
 */
export function inspectionFailureText({ errorMessage, isRefunded, energyCost }: InspectionTask): string {
  if (errorMessage) return errorMessage
  if (!isRefunded) return '生成失败，请稍后重试'
  return energyCost > 0 ? '生成失败，能量已退回' : '生成失败，免费次数已返还'
}
