import { memo, startTransition, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { findScroller } from '@/ui/scroll/findScroller'
import { CommunityPostCard } from './CommunityPostCard'
import styles from './PostCards.module.css'
import type { CommunityPost } from './post'

/**
 * The height of each card by post id. Groups that aren't rendered keep their height, also when the user returns to the
 * page.
 */
const heights = new Map<string, number>()
const MOST_HEIGHTS = 4000
const USUAL_HEIGHT = 340
/**
 * Cards are added and removed in groups, because a long frame now and then disturbs scrolling less than many slightly
 * late ones.
 */
const GROUP = 10
/** Groups are rendered up to this distance from the visible area, in pixels. */
const MARGIN = 2500

/** Tells each group of cards when it comes close to the visible area, and when it is far away again. */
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
  /** the beginning of each card's test id */
  testId?: string
}

function groupPosts(posts: readonly CommunityPost[]): CommunityPost[][] {
  const groups: CommunityPost[][] = []
  for (let start = 0; start < posts.length; start += GROUP) groups.push(posts.slice(start, start + GROUP))
  return groups
}

/** A list of any length. Only posts close to the visible area are rendered. */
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
  // measure the cards before they are removed with the page
  useLayoutEffect(() => {
    const group = place.current
    return () => noteHeights(group)
  }, [])
  useEffect(() => {
    const group = place.current
    if (!group) return
    return nearness?.watch(group, (near) => {
      if (!near) noteHeights(group)
      // has a low priority, so that scrolling stays smooth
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
