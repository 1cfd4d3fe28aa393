import { memo, startTransition, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { findScroller } from '@/ui/scroll/findScroller'
import { CommunityPostCard } from './CommunityPostCard'
import styles from './PostCards.module.css'
import type { CommunityPost } from './post'

/** How high cards and groups of them are: they keep their room while they are not drawn, also for whoever comes back. */
const heights = new Map<string, number>()
const MOST_HEIGHTS = 4000
const USUAL_HEIGHT = 340
/** Cards come and go in groups: one long frame now and then is felt less than many that are a little late. */
const GROUP = 10
/** So far beyond the screen's edges groups are there. */
const MARGIN = 2500

/** Tells each part of a list when it comes near and when it is far away again. */
function createNearness(list: Element) {
  const listeners = new Map<Element, (isNear: boolean) => void>()
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting)
    },
    { root: findScroller(list), rootMargin: `${MARGIN}px 0px` },
  )
  return {
    watch(element: Element, listener: (isNear: boolean) => void) {
      listeners.set(element, listener)
      observer.observe(element)
      return () => {
        listeners.delete(element)
        observer.unobserve(element)
      }
    },
    close: () => observer.disconnect(),
  }
}

type Nearness = ReturnType<typeof createNearness>

interface PostCardsProps {
  posts: readonly CommunityPost[]
  /** begins the name of each card */
  testId?: string
}

function groupPosts(posts: readonly CommunityPost[]): CommunityPost[][] {
  const groups: CommunityPost[][] = []
  for (let start = 0; start < posts.length; start += GROUP) groups.push(posts.slice(start, start + GROUP))
  return groups
}

/** Posts one under the other, any number of them: only those that are near are there. */
export function PostCards({ posts, testId = 'post' }: PostCardsProps) {
  const list = useRef<HTMLDivElement>(null)
  const [nearness, setNearness] = useState<Nearness>()
  useEffect(() => {
    if (!list.current) return
    const made = createNearness(list.current)
    setNearness(made)
    return made.close
  }, [])
  return (
    <div ref={list} className={styles.list}>
      {groupPosts(posts).map((group, place) => {
        const key = `${place}`
        return <PostGroup key={key} posts={group} isFirst={place === 0} nearness={nearness} testId={testId} />
      })}
    </div>
  )
}

interface PostGroupProps {
  posts: readonly CommunityPost[]
  isFirst: boolean
  nearness: Nearness | undefined
  testId: string
}

const isSameGroup = (one: PostGroupProps, other: PostGroupProps) =>
  one.nearness === other.nearness &&
  one.posts.length === other.posts.length &&
  one.posts.every((post, place) => post === other.posts[place])

function noteHeights(group: Element | null) {
  if (heights.size > MOST_HEIGHTS) heights.clear()
  for (const card of group?.querySelectorAll<HTMLElement>('[data-post]') ?? [])
    heights.set(card.dataset.post ?? '', card.offsetHeight)
}

const sumHeights = (posts: readonly CommunityPost[]) =>
  posts.reduce((sum, { postId }) => sum + (heights.get(postId) ?? USUAL_HEIGHT), 0)

const PostGroup = memo(function PostGroup({ posts, isFirst, nearness, testId }: PostGroupProps) {
  const place = useRef<HTMLUListElement>(null)
  const [isNear, setNear] = useState(isFirst)
  // before the page takes the cards away
  useLayoutEffect(() => {
    const group = place.current
    return () => noteHeights(group)
  }, [])
  useEffect(() => {
    const group = place.current
    if (!group) return
    return nearness?.watch(group, (near) => {
      if (!near) noteHeights(group)
      // in the pauses between the frames of a scroll
      startTransition(() => setNear(near))
    })
  }, [nearness])
  return (
    <ul ref={place} className={styles.group} style={isNear ? undefined : { height: sumHeights(posts) }}>
      {isNear &&
        posts.map((post) => (
          <li
            key={post.postId}
            data-post={post.postId}
            style={{ containIntrinsicHeight: `auto ${heights.get(post.postId) ?? USUAL_HEIGHT}px` }}
          >
            <CommunityPostCard post={post} testId={`${testId}-${post.postId}`} />
          </li>
        ))}
    </ul>
  )
}, isSameGroup)
