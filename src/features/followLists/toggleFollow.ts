import { haptic } from '@/platform/phone'
import { followChanges } from '@/shared/people/follow'
import { showSnack } from '@/ui/feedback'

/** The button of a row. What failed is said also when its page has been left. */
export async function toggleFollow(userId: string, isFollowing: boolean): Promise<void> {
  haptic('selection')
  try {
    await followChanges.setFollowing(userId, !isFollowing)
  } catch {
    showSnack(isFollowing ? '取消关注失败，请稍后重试' : '关注失败，请稍后重试')
  }
}
