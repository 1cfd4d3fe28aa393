/*
 * Shows the newest posts of the user and their friends under a header, and opens the form for a
 * new one. The feed holds only ids, while the posts themselves are in `spacePosts`; the page joins
 * the two on rendering. `openSpaceFeed` starts the loading for the page and follows the user's
 * newest post for new reactions.
 */
import { useMemo, useRef } from 'react'
import { useHolder, useLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { contacts } from '@/features/phone/friends'
import { MicroChatTabBar } from '@/shared/microChat/MicroChatTabBar'
import { userProfile } from '@/shared/people/userProfile'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import space from '../pieces/space.module.css'
import { findPosts, spacePosts } from '../spacePosts'
import { SpaceHeader } from './SpaceHeader'
import styles from './SpacePage.module.css'
import { SpacePostCard } from './SpacePostCard'
import { openSpaceFeed, spaceFeed } from './spaceFeed'

/** Posts by the user and their friends. */
export default function SpacePage() {
  const feed = usePageHolder(openSpaceFeed)
  const { value: ids, error } = useLoaded(spaceFeed)
  const known = useHolder(spacePosts.state)
  // Runs again when either side changes, so a like shows up without a new feed. An id whose post
  // has been deleted is skipped, which also lowers the count in the header.
  const posts = useMemo(() => findPosts(ids ?? [], known), [ids, known])
  const user = useHolder(userProfile.state, ({ value }) => value)
  // Stays undefined until the contacts are loaded, and the header then leaves the number out.
  const friendCount = useHolder(contacts.state, ({ value }) => value?.friends.length)
  const scroller = useRef<HTMLDivElement>(null)
  const write = async () => {
    // Waits until the user is back from the form. Only a new post scrolls the list to the top,
    // where it appears; otherwise the user keeps their place.
    if (await feed.write()) scroller.current?.scrollTo({ top: 0 })
  }
  // The ids are checked before the error: if a refresh fails, the loaded posts stay visible under
  // a banner. The full error view is only for a feed that has never been loaded.
  return (
    <PageFrame
      title="动态"
      fixed
      footer={<MicroChatTabBar tab="dynamic" />}
      className={space.space}
      testId="space-page"
    >
      <MicroChatAiDisclosureLine text="AI 好友的动态与评论由人工智能生成" margin="0 14px 8px" />
      {ids ? (
        <ScrollArea onRefresh={feed.refresh} scrollRef={scroller}>
          {Boolean(error) && <RefreshFailedBanner onRetry={() => void feed.refresh()} />}
          <div className={styles.posts}>
            <SpaceHeader
              postCount={posts.length}
              friendCount={friendCount}
              name={user?.userName || '我'}
              avatarUrl={user?.avatarUrl}
            />
            {posts.length === 0 && (
              <EmptyStateView
                icon="auto_awesome"
                title="还没有动态"
                message="点击右下角发布你的第一条动态，智能体好友会来点赞和评论"
              />
            )}
            {posts.map((post) => (
              <SpacePostCard key={post.id} post={post} />
            ))}
          </div>
        </ScrollArea>
      ) : error ? (
        <ScrollArea onRefresh={feed.refresh}>
          <LoadErrorView message="下拉重试，或检查网络连接" onRetry={() => void spaceFeed.refresh()} />
        </ScrollArea>
      ) : (
        <LoadingView />
      )}
      <Tappable className={styles.publish} onTap={() => void write()} testId="space-publish">
        <Icon name="edit" size={18} />
        发布
      </Tappable>
    </PageFrame>
  )
}
