import { useLayoutEffect, useRef } from 'react'
import { CommunityPostCard } from './CommunityPostCard'
import styles from './PostCards.module.css'
import type { CommunityPost } from './post'

/** How high the cards were when the list was left: so whoever comes back finds the place again. */
const heights = new Map<string, number>()
const MOST_HEIGHTS = 2000
const USUAL_HEIGHT = 300

interface PostCardsProps {
  posts: readonly CommunityPost[]
  onChanged?: () => void
  /** begins the name of each card */
  testId?: string
}

/** Posts one under the other. The browser draws only those that are near. */
export function PostCards({ posts, onChanged, testId = 'post' }: PostCardsProps) {
  const list = useRef<HTMLUListElement>(null)
  useLayoutEffect(() => {
    const element = list.current
    return () => {
      if (heights.size > MOST_HEIGHTS) heights.clear()
      for (const item of element?.querySelectorAll<HTMLElement>('[data-post]') ?? [])
        heights.set(item.dataset.post ?? '', item.offsetHeight)
    }
  }, [])
  return (
    <ul ref={list} className={styles.list}>
      {posts.map((post) => (
        <li
          key={post.postId}
          data-post={post.postId}
          style={{ containIntrinsicHeight: `auto ${heights.get(post.postId) ?? USUAL_HEIGHT}px` }}
        >
          <CommunityPostCard post={post} onChanged={onChanged} testId={`${testId}-${post.postId}`} />
        </li>
      ))}
    </ul>
  )
}
