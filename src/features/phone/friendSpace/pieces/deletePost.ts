import { showConfirmSheet } from '@/ui/sheets'
import { spacePosts } from '../spacePosts'

/** Asks the user, then deletes the post. Returns true if it was deleted. */
export async function confirmAndDelete(postId: string): Promise<boolean> {
  const isSure = await showConfirmSheet({
    title: '删除这条动态？',
    message: '删除后这条动态和互动记录将不再展示。',
    confirmLabel: '删除',
  })
  return isSure && spacePosts.remove(postId)
}
