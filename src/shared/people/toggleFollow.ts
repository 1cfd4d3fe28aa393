import { isFailureTold } from '@/core/api'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'
import { followChanges } from './follow'

/**
 * Follows or unfollows a person. Returns true if the service has accepted it. Failures are shown even if the page was
 * closed.
 */
export async function toggleFollow(userId: string, isFollowing: boolean, failure?: string): Promise<boolean> {
  haptic('selection')
  try {
    return await followChanges.change(userId, !isFollowing)
  } catch (error) {
    if (!isFailureTold(error)) showSnack(failure ?? (isFollowing ? '取消关注失败，请稍后重试' : '关注失败，请稍后重试'))
    return false
  }
}
