import { asJsonObject, type JsonObject, readBool, readInt, readObjectList, readText, readTime } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type PaidTaskRecord, readTaskStatus } from '@/shared/paidTasks'

/** An app on the agent's phone that the user can check. */
export interface CheckupItem {
  /** Also the type of its reports. */
  readonly type: string
  readonly title: string
  readonly icon: string
  readonly requiredEnergy: number
  /** A report is being written. */
  readonly isPending: boolean
  /** Empty if there is no report yet. */
  readonly latestReportId: string
  readonly latestReportTime: Date | undefined
}

/** An app that the agent doesn't show to the user, with the agent's reason. */
export interface LockedApp {
  readonly key: string
  readonly title: string
  readonly refusal: string
}

export interface UnlockState {
  /**
   * Until when the phone is unlocked, as a timestamp in milliseconds. A countdown would stop while the screen is off.
   */
  readonly openUntil: number
  /** From when on the user can ask again after a refusal, as a timestamp. */
  readonly mayAskFrom: number
  /** The agent's answer to the user's request. */
  readonly reply: string
}

export interface CheckupCatalog {
  readonly energy: number
  readonly items: readonly CheckupItem[]
  readonly lockedApps: readonly LockedApp[]
  readonly unlock: UnlockState
}

function readItem(fields: JsonObject): CheckupItem {
  return {
    type: requireId(fields.type),
    title: readText(fields.title),
    icon: readText(fields.icon),
    requiredEnergy: readInt(fields.requiredEnergy),
    isPending: ['QUEUED', 'RUNNING'].includes(readText(fields.latestTaskStatus).toUpperCase()),
    latestReportId: readText(fields.latestReportId),
    latestReportTime: readTime(fields.latestReportCreateTime),
  }
}

const readLockedApp = (fields: JsonObject): LockedApp => ({
  key: readText(fields.key),
  title: readText(fields.title),
  refusal: readText(fields.refusal),
})

/** The service returns durations in seconds, which begin with its answer. */
export function readUnlockState(value: unknown, now = Date.now()): UnlockState {
  const fields = asJsonObject(value) ?? {}
  const after = (seconds: unknown) => now + Math.max(0, readInt(seconds)) * 1000
  return {
    openUntil: readBool(fields.unlocked, 'trimmed') ? after(fields.remainingSeconds) : 0,
    mayAskFrom: after(fields.cooldownSeconds),
    reply: readText(fields.reply),
  }
}

export const readCatalog = (data: JsonObject): CheckupCatalog => ({
  energy: readInt(data.energy),
  items: readObjectList(data.items, readItem),
  lockedApps: readObjectList(data.lockedApps, readLockedApp),
  unlock: readUnlockState(data.unlock),
})

export interface CheckupTask extends PaidTaskRecord {
  /** Empty until the report is written. */
  readonly reportId: string
}

export const readCheckupTask = (fields: JsonObject): CheckupTask => ({
  id: requireId(fields.id),
  status: readTaskStatus(readText(fields.status), 'queued'),
  energyCost: readInt(fields.energyCost),
  reportId: readText(fields.reportId),
})

export interface CheckupReport {
  readonly id: string
  readonly avatarUrl: string
  /** Types without their own view are shown as plain rows. */
  readonly reportType: string
  readonly title: string
  /** The content depends on the type. */
  readonly payload: JsonObject
}

export const readReport = (data: JsonObject): CheckupReport => ({
  id: readText(data.id),
  avatarUrl: readText(data.avatarUrl),
  reportType: readText(data.reportType),
  title: readText(data.title),
  payload: asJsonObject(data.payload) ?? {},
})

/** A report in the list of past reports. It can be unfinished or failed. */
export interface CheckupRecord {
  readonly id: string
  readonly reportType: string
  readonly title: string
  readonly summary: string
  readonly energyCost: number
  readonly state: 'queued' | 'running' | 'succeeded' | 'failed'
  readonly reportId: string
  readonly errorMessage: string
  readonly createTime: Date | undefined
}

export const isRecordPending = ({ state }: CheckupRecord): boolean => state === 'queued' || state === 'running'

export function readRecord(fields: JsonObject): CheckupRecord {
  const id = requireId(fields.id)
  // Old records have no status, because they are all finished. Unknown words stand for steps before the end.
  const status = fields.status == null ? 'SUCCEEDED' : readText(fields.status).toUpperCase()
  const known = { SUCCEEDED: 'succeeded', FAILED: 'failed', RUNNING: 'running' } as const
  return {
    id,
    reportType: readText(fields.reportType),
    title: readText(fields.title),
    summary: readText(fields.summary),
    energyCost: readInt(fields.energyCost),
    state: known[status as keyof typeof known] ?? 'queued',
    reportId: fields.reportId == null ? id : readText(fields.reportId),
    errorMessage: readText(fields.errorMessage),
    createTime: readTime(fields.createTime),
  }
}
