/*
 * Binds the shared `communityFeed` to the screen. `PagedList` gets the list with views for its
 * loading and empty states, and hands loaded posts on to `PostCards`.
 */
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { PagedList } from '@/ui/PagedList'
import { EmptyStateView } from '@/ui/states'
import styles from './CommunityTab.module.css'
import { PostCards } from './PostCards'
import { communityFeed } from './postLists'

export const CommunityTab = () => (
  <PagedList
    list={communityFeed}
    loading={<PostCardsSkeleton />}
    empty={<EmptyStateView icon="forum" title="这里还没有帖子" message="点右下角的「发布」，写下第一条" />}
  >
    {(posts) => <PostCards posts={posts} />}
  </PagedList>
)

/**
 * Each of the four placeholders imitates a post with an avatar, a name, two lines of text and a
 * picture. The role and label announce the loading state to screen readers.
 */
const PostCardsSkeleton = () => (
  <div className={styles.skeleton} role="status" aria-label="加载中">
    {[1, 2, 3, 4].map((place) => (
      <div key={place} className={styles.post}>
        <div className={styles.author}>
          <SkeletonBox width={40} height={40} shape="circle" />
          <SkeletonBox width={100} height={14} />
        </div>
        <SkeletonBox height={14} />
        <SkeletonBox width={200} height={14} />
        <SkeletonBox height={180} cornerRadius={12} />
      </div>
    ))}
  </div>
)
