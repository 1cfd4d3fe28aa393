/*
 * Makes the requests for insight tasks, their results and the archive, and turns the answers into
 * typed values. Features are translated to the service's own names on the way out, and the readers
 * from insight and archiveEntry do the work on the way back. Tasks and results can be asked for by
 * id, or by character and feature.
 */
import { apiGet, apiPost, askObject, encodePathSegment, raisingCall } from '@/core/api'
import { asJsonObject, readBool, readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { askSubmission, type Submission } from '@/shared/paidTasks'
import type { InsightFeature } from '@/shared/records/kinds'
import { ARCHIVE_FILTERS, type ArchiveEntry, type ArchiveFilter, readArchiveEntry } from './archiveEntry'
import { FEATURE_WORDS, type InsightResult, type InsightTask, readInsightResult, readInsightTask } from './insight'

/**
 * The queries use snake_case names, while the body of a submission uses camelCase ones.
 */
const queryFor = (agentId: string, feature: InsightFeature) => ({
  query: { model_id: agentId, feature_type: FEATURE_WORDS[feature].wire },
})

/**
 * The request id comes from the caller and is sent unchanged, so it is the caller who decides
 * whether two submissions share one.
 */
export const submitInsightTask = (
  agentId: string,
  feature: InsightFeature,
  requestId: string,
): Promise<Submission<InsightTask>> =>
  askSubmission(
    '后台任务提交失败',
    apiPost('/ai/character-insights/tasks', {
      body: { modelId: agentId, featureType: FEATURE_WORDS[feature].wire, requestId },
    }),
    readInsightTask,
    '服务器未返回后台任务',
  )

/**
 * An answer without a JSON object gives undefined, which means that there is no task. A failed
 * request rejects instead, so callers can tell the two apart.
 */
async function askTask(call: ReturnType<typeof apiGet>): Promise<InsightTask | undefined> {
  const task = asJsonObject(await raisingCall('后台任务加载失败', call))
  return task && readInsightTask(task)
}
/**
 * The id is encoded so that a slash in it can't change the path.
 */
export const fetchInsightTask = (id: string) => askTask(apiGet(`/ai/character-insights/tasks/${encodePathSegment(id)}`))

/** The last task of this kind, even if it ended long ago. */
export const fetchCurrentInsightTask = (agentId: string, feature: InsightFeature) =>
  askTask(apiGet('/ai/character-insights/tasks/current', queryFor(agentId, feature)))

/**
 * Works like askTask: undefined stands for no result, a rejection for a failed request.
 */
async function askResult(call: ReturnType<typeof apiGet>): Promise<InsightResult | undefined> {
  const result = asJsonObject(await raisingCall('内容加载失败', call))
  return result && readInsightResult(result)
}
export const fetchInsightResult = (id: string) =>
  askResult(apiGet(`/ai/character-insights/results/${encodePathSegment(id)}`))

export const fetchLatestInsight = (agentId: string, feature: InsightFeature) =>
  askResult(apiGet('/ai/character-insights/latest', queryFor(agentId, feature)))

/** Pages count from 0. */
export async function fetchArchivePage(filter: ArchiveFilter, page: number): Promise<ListPage<ArchiveEntry>> {
  // For "all" the wire name is undefined, so the query names no feature.
  const query = { feature_type: ARCHIVE_FILTERS[filter].wire, page, page_size: 20 }
  const call = apiGet('/ai/generated-archives', { query })
  const answer = await askObject('生成档案加载失败', call, '服务器未返回生成档案')
  return {
    items: readObjectList(answer.items, readArchiveEntry),
    hasMore: readBool(answer.hasMore ?? answer.has_more),
  }
}
