/*
 * Lists the posts of one author, or of the signed-in user. `createUserPosts` builds a list bound
 * to the page, which loads through `fetchAuthorPosts`, and the page gives it to `PagedList` and
 * `PostCards`.
 */
import { useHolder } from '@/core/holders'
import { type Page, type ScreenProps, usePageHolder } from '@/core/router'
import { session } from '@/core/session'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'
import { fetchAuthorPosts } from './api'
import { PostCards } from './PostCards'
import { createPostList } from './postLists'
import styles from './UserPostsPage.module.css'

const HINT = '隐藏的帖子带「仅自己可见」标记，只在这里能看到。点帖子右上角「…」可以隐藏、公开或删除。'

export function createUserPosts(page: Pick<Page, 'onClose'>, authorId: string | undefined) {
  return createPostList(page, {
    async load(index) {
      // The user's id is read at each load, not when the list is created. Without an id, the
      // result is an empty last page and no request is sent.
      const id = authorId ?? (await session.readUserId())
      return id ? fetchAuthorPosts(id, index) : { items: [], hasMore: false }
    },
    showsHidden: true,
  })
}

/** The posts of an author. Without `authorId`, shows all posts of the user, including hidden ones. */
export default function UserPostsPage({ authorId, title }: ScreenProps<'/userPosts'>) {
  const posts = usePageHolder((page) => createUserPosts(page, authorId))
  // Only a missing `authorId` counts as the user's own page. An explicit id gets the texts for
  // other authors, even if it is the user's.
  const isOwn = authorId === undefined
  // The hint waits until there are posts or an empty list has loaded without error. Posts that are
  // already there keep it visible during a refresh.
  const isLoaded = useHolder(posts.state, ({ items, loading, error }) => items.length > 0 || (!loading && !error))
  return (
    <PageFrame title={title ?? (isOwn ? '我的帖子' : 'TA 的帖子')} onRefresh={posts.refresh}>
      {isOwn && isLoaded && <p className={styles.hint}>{HINT}</p>}
      <PagedList
        list={posts}
        empty={<EmptyStateView icon="edit_note" title={isOwn ? '你还没有发过帖子' : 'TA 还没有公开的帖子'} />}
        failedText="帖子加载失败，点击重试"
        end="没有更多了"
      >
        {(items) => <PostCards posts={items} testId="user-post" />}
      </PagedList>
    </PageFrame>
  )
}
