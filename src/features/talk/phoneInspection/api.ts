/*
 * Sends the requests for phone snapshots and turns the answers into typed objects. Ordering
 * returns a `Submission` of a task; the finished snapshot is fetched separately, by its own id or
 * as the agent's latest. The readers at the end of each path fill in what an answer lacks.
 */
import { apiGet, apiPost, encodePathSegment, raisingCall } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { askSubmission, type Submission } from '@/shared/paidTasks'
import { type InspectionTask, NO_TASK, readInspectionTask } from './inspectionTask'
import { type PhoneSnapshot, readPhoneSnapshot } from './phoneSnapshot'

const ofAgent = (agentId: string) => ({ query: { model_id: agentId } })

export const submitInspection = (agentId: string, requestId: string): Promise<Submission<InspectionTask>> =>
  askSubmission(
    '查手机任务提交失败',
    apiPost('/ai/phone-inspection/tasks', { body: { modelId: agentId, requestId } }),
    readInspectionTask,
    NO_TASK,
  )

/**
 * An answer that is no JSON object gives undefined and never reaches `readInspectionTask`, which
 * requires an id.
 */
async function askTask(call: ReturnType<typeof apiGet>): Promise<InspectionTask | undefined> {
  const task = asJsonObject(await raisingCall('查手机任务加载失败', call))
  return task && readInspectionTask(task)
}
export const fetchInspectionTask = (id: string) =>
  askTask(apiGet(`/ai/phone-inspection/tasks/${encodePathSegment(id)}`))

/** The last task, even if it ended long ago. */
export const fetchCurrentInspectionTask = (agentId: string) =>
  askTask(apiGet('/ai/phone-inspection/tasks/current', ofAgent(agentId)))

async function askSnapshot(call: ReturnType<typeof apiGet>): Promise<PhoneSnapshot | undefined> {
  const snapshot = asJsonObject(await raisingCall('手机快照加载失败', call))
  return snapshot && readPhoneSnapshot(snapshot)
}
/**
 * The id here is the `resultId` of a task, not the id of the task itself.
 */
export const fetchSnapshot = (id: string) =>
  askSnapshot(apiGet(`/ai/phone-inspection/results/${encodePathSegment(id)}`))
export const fetchLatestSnapshot = (agentId: string) =>
  askSnapshot(apiGet('/ai/phone-inspection/latest', ofAgent(agentId)))
