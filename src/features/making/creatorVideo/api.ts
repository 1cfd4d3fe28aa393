import { apiGet, apiPost, askList, askObject, raisingCall } from '@/core/api'
import { readInt, readObjectList } from '@/core/json'
import { changeSurely } from '@/shared/outbox'
import { askSubmission, type Submission } from '@/shared/paidTasks'
import { readVideoTask, type VideoPrice, type VideoTask } from './videoTask'

export async function fetchVideoPrice(): Promise<VideoPrice> {
  const price = await askObject('读取配置失败', apiGet('/creator/video/config'))
  return { cost: readInt(price.coin_cost, 300), coins: readInt(price.current_coins) }
}

/** Newest first. */
export const fetchVideoTasks = async (): Promise<readonly VideoTask[]> =>
  readObjectList(await askList('读取记录失败', apiGet('/creator/video/history')), readVideoTask)

export const fetchVideoTask = async (id: string): Promise<VideoTask> =>
  readVideoTask({
    task_id: id,
    ...(await askObject('读取任务失败', apiGet('/creator/video/task', { query: { task_id: id } }))),
  })

/** Requests with the same id only create one clip. */
export const submitVideoTask = (sourceUrl: string, prompt: string, requestId: string): Promise<Submission<VideoTask>> =>
  askSubmission(
    '提交失败',
    apiPost('/creator/video/submit', {
      body: { client_request_id: requestId, source_image_url: sourceUrl, prompt },
    }),
    (task) => readVideoTask({ source_image_url: sourceUrl, ...task }),
    '提交失败，请重试',
    (answer) => answer,
  )

/** Saves a clip in the material library. */
export async function saveVideo(id: string): Promise<void> {
  const save = () => raisingCall('保存失败', apiPost('/creator/video/save', { body: { task_id: id } }))
  await changeSurely(save, async () => (await fetchVideoTask(id)).isSaved)
}
