import type { ReactNode } from 'react'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { PagedList } from '@/ui/PagedList'
import { CommentCard } from './CommentCard'
import styles from './CommentThreads.module.css'
import type { CommentList } from './commentList'

interface CommentThreadsProps {
  list: CommentList
  empty: ReactNode
  /** between the pinned comment and the others */
  heading?: (count: number) => ReactNode
}

/** All comments that are there; the pinned one stands on top, and only there. */
export const CommentThreads = ({ list, empty, heading }: CommentThreadsProps) => (
  <PagedList list={list} empty={empty} loading={<CommentsSkeleton />} end="— 没有更多评论了 —">
    {(threads) => {
      const pinned = threads.find(({ comment }) => comment.pinned)
      return (
        <>
          {pinned && (
            <div className={styles.list}>
              <CommentCard thread={pinned} isOnTop />
            </div>
          )}
          {heading?.(threads.length)}
          <ul className={styles.list}>
            {threads.map((thread) =>
              thread === pinned ? null : (
                <li key={thread.comment.id}>
                  <CommentCard thread={thread} />
                </li>
              ),
            )}
          </ul>
        </>
      )
    }}
  </PagedList>
)

const CommentsSkeleton = () => (
  <div className={styles.list} role="status" aria-label="加载中">
    {[1, 2, 3, 4].map((place) => (
      <SkeletonBox key={place} height={112} cornerRadius={14} />
    ))}
  </div>
)
