/*
 * Lays out a paged list of comment threads with the pinned one lifted above an optional heading
 * and the rest below. `PagedList` gets the empty, loading and end views and passes the loaded
 * threads to a render callback. That callback splits off the pinned thread, while the count for
 * the heading is read from the list's own state.
 */
import type { ReactNode } from 'react'
import { useHolder } from '@/core/holders'
import { PagedList } from '@/ui/PagedList'
import { countLoaded } from '@/ui/text/countLoaded'
import { CommentCard } from './CommentCard'
import { CommentsSkeleton } from './CommentsSkeleton'
import styles from './CommentThreads.module.css'
import type { CommentList } from './commentList'

interface CommentThreadsProps {
  list: CommentList
  empty: ReactNode
  /** Shown between the pinned comment and the others. `count` is the number of loaded comments, such as "10+". */
  heading?: (count: string) => ReactNode
}

/** All loaded comments. The pinned one is only shown at the top. */
export const CommentThreads = ({ list, empty, heading }: CommentThreadsProps) => (
  <PagedList list={list} empty={empty} loading={<CommentsSkeleton />} end="— 没有更多评论了 —">
    {(threads) => {
      // Takes the first pinned thread. The list below skips exactly this object by identity, so a
      // second pinned thread would still appear there, and without a pinned one nothing is
      // skipped.
      const pinned = threads.find(({ comment }) => comment.pinned)
      return (
        <>
          {pinned && (
            <div className={styles.list}>
              <CommentCard thread={pinned} isOnTop />
            </div>
          )}
          {heading && <LoadedCount list={list}>{heading}</LoadedCount>}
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

/**
 * A component of its own because the heading is optional and a hook can't be called conditionally
 * inside the render callback.
 */
function LoadedCount({ list, children }: { list: CommentList; children: (count: string) => ReactNode }) {
  // Counts loaded threads, including the pinned one but not their replies.
  return children(useHolder(list.state, ({ items, hasMore }) => countLoaded(items.length, hasMore)))
}
