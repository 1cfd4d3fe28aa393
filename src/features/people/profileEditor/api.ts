/*
 * Sends all four profile values in one request, under the service's field names. `setSurely` gets
 * a function instead of a running request, so the call starts only when it is invoked.
 */
import { apiPost, raisingCall } from '@/core/api'
import { setSurely } from '@/shared/outbox'

export interface ProfileChange {
  readonly userName: string
  readonly introduction: string
  readonly avatarUrl: string
  readonly backgroundUrl: string
}

export async function saveProfile(change: ProfileChange): Promise<void> {
  const body = {
    user_name: change.userName,
    user_introduce: change.introduction,
    avatar_url: change.avatarUrl,
    background_url: change.backgroundUrl,
  }
  await setSurely(() => raisingCall('保存失败，请重试', apiPost('/user/editUser', { body })))
}
