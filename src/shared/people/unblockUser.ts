/*
 * Removes the user's block on one person through the service.
 */
import { apiDelete, raisingCall } from '@/core/api'

export async function unblockUser(userId: string): Promise<void> {
  await raisingCall('解除拉黑失败', apiDelete('/user/block', { query: { user_id: userId } }))
}
