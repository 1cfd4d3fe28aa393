/*
 * Describes the kinds of pieces in the archive and turns the service's raw records into entries
 * for the screen. One table holds the label, wire name and look of each kind, and serves the tabs,
 * the queries, the rows and the reading of entries alike. The label functions at the end put an
 * entry's status and time into words.
 */
import { pickTextOr } from '@/core/fields'
import { type JsonObject, readInt, readText, readTime } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type PaidTaskRecord, readTaskStatus, type TaskStatus } from '@/shared/paidTasks'
import type { InsightFeature } from '@/shared/records/kinds'
import type { IconName } from '@/ui/Icon'
import { formatClockTime, formatMonthDay, isSameDay } from '@/ui/text/times'
import { FEATURE_WORDS } from './insight'

/**
 * Serves both as a choice of tab and as the kind of an entry. For an entry, "all" means that its
 * kind wasn't recognised.
 */
export type ArchiveFilter = 'all' | 'phoneInspection' | InsightFeature

interface FilterLook {
  readonly label: string
  /** The service's name for it. Undefined for "all". */
  readonly wire?: string
  /**
   * Without a picture the row draws the icon instead.
   */
  readonly picture?: string
  readonly icon: IconName
  readonly color: string
}

/** In the order of the tabs. */
export const ARCHIVE_FILTERS: Record<ArchiveFilter, FilterLook> = {
  all: { label: '全部', icon: 'auto_awesome', color: '#a987ff' },
  phoneInspection: {
    label: '查手机',
    wire: 'PHONE_INSPECTION',
    picture: 'assets/images/features/phone-inspection-pink-v3.png',
    icon: 'phone_iphone',
    color: '#ff8eba',
  },
  impression: { label: '印象', ...FEATURE_WORDS.impression, color: '#8ea8ff' },
  diary: { label: '日记', ...FEATURE_WORDS.diary, color: '#b99aff' },
  conversationStory: { label: '故事', ...FEATURE_WORDS.conversationStory, color: '#ff91c8' },
}

/** Something that the service has written, or is writing, in the background. */
export interface ArchiveEntry extends PaidTaskRecord {
  /**
   * Can be empty. It is passed on to the opened page only if the task has succeeded and there is
   * an id.
   */
  readonly resultId: string
  readonly agentId: string
  readonly agentName: string
  readonly avatarUrl: string
  readonly feature: ArchiveFilter
  readonly isRefunded: boolean
  readonly errorMessage: string
  /**
   * The moment of reading if the service gives no usable time, so the label has something to show
   * in any case.
   */
  readonly createTime: Date
  readonly finishTime: Date | undefined
}

/**
 * The case of the answer doesn't matter: "phone_inspection" becomes "PHONE_INSPECTION" and gives
 * phoneInspection. An unknown or missing name matches no kind and gives "all", so the entry keeps
 * a valid look.
 */
function readArchiveFeature(value: unknown): ArchiveFilter {
  const wire = readText(value).toUpperCase()
  const found = Object.entries(ARCHIVE_FILTERS).find(([, look]) => look.wire === wire)
  return found ? (found[0] as ArchiveFilter) : 'all'
}

/**
 * Accepts camelCase and snake_case names, and prefers the former if both are there.
 */
export function readArchiveEntry(object: JsonObject): ArchiveEntry {
  // A status that isn't recognised counts as queued. Such an entry is treated as unfinished, so
  // the list goes on asking for news of it.
  const status = readTaskStatus(readText(object.status), 'queued')
  return {
    id: requireId(object.taskId ?? object.task_id),
    // these tasks can't be cancelled, so this counts as an unknown status
    status: status === 'cancelled' ? 'queued' : status,
    energyCost: readInt(object.energyCost ?? object.energy_cost),
    resultId: pickTextOr(object, ['resultId', 'result_id']),
    agentId: pickTextOr(object, ['modelId', 'model_id']),
    agentName: pickTextOr(object, ['modelName', 'model_name'], '智能体'),
    avatarUrl: pickTextOr(object, ['avatarUrl', 'avatar_url']),
    feature: readArchiveFeature(object.featureType ?? object.feature_type),
    isRefunded: pickTextOr(object, ['energyStatus', 'energy_status']).toUpperCase() === 'REFUNDED',
    errorMessage: pickTextOr(object, ['errorMessage', 'error_message']),
    createTime: readTime(object.createTime ?? object.create_time) ?? new Date(),
    finishTime: readTime(object.finishTime ?? object.finish_time),
  }
}

/**
 * The empty text for cancelled is there for the type's sake, because readArchiveEntry doesn't let
 * that status through.
 */
const STATUS_LABELS: Record<TaskStatus, string> = {
  queued: '等待生成',
  running: '生成中',
  succeeded: '已完成',
  failed: '生成失败',
  cancelled: '',
}
/**
 * A refund changes the label only of a failed task. With any other status the flag is ignored.
 */
export const archiveStatusLabel = ({ status, isRefunded }: ArchiveEntry): string =>
  status === 'failed' && isRefunded ? '失败 · 已返还' : STATUS_LABELS[status]

/** "今天 00:30", "昨天 23:59", "3月7日 09:05" */
export function archiveTimeLabel({ finishTime, createTime }: ArchiveEntry, now = new Date()): string {
  // The finish time wins, so a piece ordered at 23:50 and finished at 00:30 is listed under the
  // day it was finished.
  const time = finishTime ?? createTime
  const clock = formatClockTime(time)
  if (isSameDay(time, now)) return `今天 ${clock}`
  // 86,400,000 milliseconds are 24 hours. If it is 10:00 on March 8, this gives 10:00 on March 7,
  // so a piece from 23:59 on March 7 is labelled "昨天 23:59".
  if (isSameDay(time, new Date(now.getTime() - 86_400_000))) return `昨天 ${clock}`
  return `${formatMonthDay(time)} ${clock}`
}
