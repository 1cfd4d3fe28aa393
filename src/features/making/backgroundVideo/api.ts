import { apiDelete, apiGet, apiPost, raisingCall } from '@/core/api'
import { uploadFile } from '@/core/media/upload'

/** The answer is read by `readBackgroundVideoStatus`. */
export const fetchBackgroundVideoStatus = (): Promise<unknown> =>
  raisingCall('读取背景视频状态失败', apiGet('/user/background-video/status'))

export async function removeLiveVideo(): Promise<void> {
  await raisingCall('移除失败', apiDelete('/user/background-video/live'))
}

export async function withdrawPendingVideo(): Promise<void> {
  await raisingCall('撤回失败', apiPost('/user/background-video/withdraw'))
}

/** `coverUrl` is the picture that is shown until the video plays. */
export async function uploadBackgroundVideo(video: File, coverUrl: string): Promise<void> {
  const fields = coverUrl ? { cover_url: coverUrl } : undefined
  await uploadFile('/user/background-video/upload', video, { fields, refusal: '上传失败' })
}
