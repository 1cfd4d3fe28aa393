import { isFailureTold } from '@/core/api'
import { haptic } from '@/platform/phone'
import { showSnack } from '@/ui/feedback'
import { followChanges } from './follow'

/**
 * The button beside a person; true when the service has taken it. What failed is said also when the page has been
 * left.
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
