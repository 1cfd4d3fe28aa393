import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { PagedList } from '@/ui/PagedList'
import { EmptyStateView } from '@/ui/states'
import styles from './CommunityTab.module.css'
import { PostCards } from './PostCards'
import { communityFeed } from './postLists'

/** What people write for everybody. */
export const CommunityTab = () => (
  <PagedList
    list={communityFeed}
    loading={<PostCardsSkeleton />}
    empty={<EmptyStateView icon="forum" title="这里还没有帖子" message="点右下角的「发布」，写下第一条" />}
  >
    {(posts) => <PostCards posts={posts} />}
  </PagedList>
)

const PostCardsSkeleton = () => (
  <div className={styles.skeleton} role="status" aria-label="加载中">
    {[220, 300, 180, 260].map((height) => (
      <SkeletonBox key={height} height={height} cornerRadius={16} />
    ))}
  </div>
)
