import { showConfirmSheet } from '@/ui/sheets'
import { spacePosts } from '../spacePosts'

/** Asks first. True when the post is gone. */
export async function confirmAndDelete(postId: string): Promise<boolean> {
  const isSure = await showConfirmSheet({
    title: '删除这条动态？',
    message: '删除后这条动态和互动记录将不再展示。',
    confirmLabel: '删除',
  })
  return isSure && spacePosts.remove(postId)
}
