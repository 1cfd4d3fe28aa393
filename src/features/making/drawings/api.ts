import { apiGet, apiPost, askObject, encodePathSegment } from '@/core/api'
import { readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { askSubmission, type Submission } from '@/shared/paidTasks'
import { type ImageTask, readImageTask } from './imageTask'

const UNREADABLE = '生图任务返回格式异常'

/** Requests with the same id only create one picture. */
export const submitImageTask = (prompt: string, requestId: string): Promise<Submission<ImageTask>> =>
  askSubmission(
    '生图任务提交失败，请稍后重试',
    apiPost('/image/tasks', { body: { prompt, requestId } }),
    readImageTask,
    UNREADABLE,
  )

export const fetchImageTask = async (id: string): Promise<ImageTask> =>
  readImageTask(await askObject('生图任务加载失败', apiGet(`/image/tasks/${encodePathSegment(id)}`), UNREADABLE))

/** Only works as long as the task is queued. The price is refunded. */
export async function cancelImageTask(id: string): Promise<ImageTask> {
  const call = apiPost(`/image/tasks/${encodePathSegment(id)}/cancel`)
  return readImageTask(await askObject('任务取消失败', call, UNREADABLE))
}

/** Newest first; pages count from 0. */
export async function fetchImageTasks(page: number): Promise<ListPage<ImageTask>> {
  const call = apiGet('/image/tasks', { query: { page, size: 20 } })
  const { items, hasMore } = await askObject('生成记录加载失败', call, '生成记录返回格式异常')
  return { items: readObjectList(items, readImageTask), hasMore: hasMore === true }
}
