import { apiFile, apiGet, apiPost, askObject, encodePathSegment } from '@/core/api'
import { asJsonObject, readObjectList, readOptionalInt, readText } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { askSubmission, type Submission } from '@/shared/paidTasks'
import {
  type CheckupCatalog,
  type CheckupItem,
  type CheckupRecord,
  type CheckupReport,
  type CheckupTask,
  readCatalog,
  readCheckupTask,
  readRecord,
  readReport,
  readUnlockState,
  type UnlockState,
} from './records'

/** The apps on the agent's phone, and whether it is unlocked. */
export const fetchCatalog = async (agentId: string): Promise<CheckupCatalog> =>
  readCatalog(await askObject('查岗项目读取失败', apiGet('/deziv/check-in/catalog', { query: { model_id: agentId } })))

/** Asks the agent for its phone. The agent can refuse. */
export async function askToUnlock(agentId: string): Promise<UnlockState> {
  const body = { model_id: agentId, reason: '把手机给我看看。' }
  return readUnlockState(await askObject('没能问到 ta', apiPost('/deziv/check-in/unlock', { body })))
}

export interface CheckupSubmission extends Submission<CheckupTask> {
  /** The user's balance after the payment. Undefined if the answer doesn't contain it. */
  readonly remainingEnergy: number | undefined
}

/** Orders a report. The service refuses if the price has risen since the catalogue was loaded. */
export async function submitCheckup(
  agentId: string,
  { type, requiredEnergy }: Pick<CheckupItem, 'type' | 'requiredEnergy'>,
  requestId: string,
): Promise<CheckupSubmission> {
  const body = { modelId: agentId, reportType: type, requestId, maxAcceptedPrice: requiredEnergy }
  const call = apiPost('/deziv/check-in/tasks', { body })
  const failure = '查岗任务提交失败，本次未扣费'
  const submission = await askSubmission(failure, call, readCheckupTask, '没有收到结果，请稍后看看查岗记录')
  const { data } = await call
  return { ...submission, remainingEnergy: readOptionalInt(asJsonObject(data)?.remainingEnergy) }
}

export const fetchReport = async (reportId: string): Promise<CheckupReport> =>
  readReport(await askObject('查岗报告读取失败', apiGet(`/deziv/check-in/reports/${encodePathSegment(reportId)}`)))

/** Newest first. */
export async function fetchRecords(agentId: string, cursor: string | undefined): Promise<ListPage<CheckupRecord>> {
  const query = { model_id: agentId, limit: 20, cursor: cursor || undefined }
  const data = await askObject('查岗记录读取失败', apiGet('/deziv/check-in/reports', { query }))
  const next = readText(data.nextCursor)
  return { items: readObjectList(data.items, readRecord), hasMore: next !== '', cursor: next }
}

/** "vec" is the map itself, "cva" the layer with its names. */
export type MapLayer = 'vec' | 'cva'

export const fetchMapTile = (
  layer: MapLayer,
  { x, y, z }: { x: number; y: number; z: number },
  signal: AbortSignal,
): Promise<Blob> => apiFile(`/deziv/check-in/map/${layer}/${z}/${x}/${y}`, { signal })
