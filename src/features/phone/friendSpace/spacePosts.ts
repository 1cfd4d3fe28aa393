import { stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { isGone } from '@/core/refusals'
import { changeSurely, removeSurely } from '@/shared/outbox'
import { userProfile } from '@/shared/people/userProfile'
import { showToast, tellFailure } from '@/ui/feedback'
import { deleteSpacePost, fetchSpacePost, flipSpaceLike } from './api'
import type { SpaceComment, SpaceLiker, SpacePost } from './spacePost'

/** The user, with the name that the service will return, so that it doesn't change after a reload. */
const me = (): SpaceLiker => ({ isUser: true, id: 'me', name: userProfile.state.get().value?.userName || '我' })

/** When to check for reactions to a new post or comment, in seconds after it was sent. */
const REACTION_TIMES = [3, 6, 10, 15]

/** Prevents an endless loop if the service always returns the same state. */
const MOST_FLIPS = 3

function withLike(post: SpacePost, isLiked: boolean): SpacePost {
  if (post.isLiked === isLiked) return post
  const others = post.likers.filter(({ isUser }) => !isUser)
  return {
    ...post,
    isLiked,
    likeCount: Math.max(0, post.likeCount + (isLiked ? 1 : -1)),
    likers: isLiked ? [...others, me()] : others,
  }
}

/** All loaded posts by id. Pages only store ids, so that each change to a post is visible on all of them. */
function createSpacePosts() {
  const posts = stateHolder<ReadonlyMap<string, SpacePost>>(new Map())
  const liking = stateHolder<ReadonlySet<string>>(new Set())
  /** When each post has last changed. Older answers don't overwrite it. */
  const moments = new Map<string, number>()
  let moment = 0
  /** Whether the user wants to like each post, while its requests are running. */
  const wishes = new Map<string, boolean>()
  const deletion = removeSurely(deleteSpacePost)
  const deleting = new Set<string>()

  function change(id: string, edit: (post: SpacePost) => SpacePost) {
    const post = posts.get().get(id)
    if (!post) return
    moments.set(id, ++moment)
    posts.set((known) => new Map(known).set(id, edit(post)))
  }

  /** Stores the posts, unless they have changed since the request. Returns their ids in the order of the answer. */
  async function load(ask: () => Promise<readonly SpacePost[]>): Promise<readonly string[]> {
    const askedAt = ++moment
    const found = await ask()
    const news = found.filter(({ id }) => (moments.get(id) ?? 0) < askedAt && !liking.get().has(id))
    for (const { id } of news) moments.set(id, askedAt)
    if (news.length > 0) posts.set((known) => new Map([...known, ...news.map((post) => [post.id, post] as const)]))
    return [...new Set(found.map(({ id }) => id))]
  }

  function drop(id: string) {
    moments.set(id, Number.POSITIVE_INFINITY)
    posts.set((known) => new Map([...known].filter(([other]) => other !== id)))
  }

  /** Loads one post again. If it no longer exists, it disappears from all pages. */
  async function loadOne(id: string): Promise<void> {
    try {
      await load(async () => [await fetchSpacePost(id)])
    } catch (error) {
      if (isGone(error)) drop(id)
      throw error
    }
  }
  const renew = (id: string): Promise<void> => loadOne(id).catch(console.debug)

  let stopFollowing = () => {}
  /**
   * Loads the post several times to show new reactions, until another post is followed. Returns a function that stops
   * it.
   */
  function follow(id: string): () => void {
    stopFollowing()
    const timers = REACTION_TIMES.map((seconds) => setTimeout(() => void renew(id), seconds * 1000))
    stopFollowing = () => timers.forEach(clearTimeout)
    return stopFollowing
  }

  async function flip(id: string, isLiked: boolean): Promise<boolean> {
    const send = async () => ({ isLiked: (await flipSpaceLike(id)) ?? !isLiked })
    const look = async () => (await fetchSpacePost(id)).isLiked !== isLiked && { isLiked: !isLiked }
    return (await changeSurely(send, look)).isLiked
  }

  return {
    state: posts as Watchable<ReadonlyMap<string, SpacePost>>,
    /** The ids of the posts whose like is being changed. */
    liking: liking as Watchable<ReadonlySet<string>>,
    load,
    loadOne,
    /** Like `loadOne`, but ignores failures. */
    renew,
    follow,

    /** The page shows the change at once. After several quick taps, the service gets the state of the last one. */
    async toggleLike(id: string): Promise<void> {
      const post = posts.get().get(id)
      if (!post) return
      const wish = !post.isLiked
      wishes.set(id, wish)
      change(id, (shown) => withLike(shown, wish))
      if (liking.get().has(id)) return
      liking.set((ids) => new Set(ids).add(id))
      let isLiked = post.isLiked
      try {
        for (let flips = 0; wishes.get(id) !== isLiked && flips < MOST_FLIPS; flips++) isLiked = await flip(id, isLiked)
      } finally {
        change(id, (shown) => withLike(shown, isLiked))
        liking.set((ids) => new Set([...ids].filter((other) => other !== id)))
      }
    },

    addComment: (id: string, comment: SpaceComment) =>
      change(id, (post) =>
        post.comments.some((known) => known.id === comment.id)
          ? post
          : { ...post, comments: [...post.comments, comment], commentCount: post.commentCount + 1 },
      ),

    /** Returns true if the post was deleted. Tells the user the outcome, because the page may have been closed. */
    async remove(id: string): Promise<boolean> {
      if (deleting.has(id)) return false
      deleting.add(id)
      try {
        await deletion(id)
      } catch (error) {
        tellFailure(error, '删除失败，请稍后重试', showToast)
        return false
      } finally {
        deleting.delete(id)
      }
      drop(id)
      showToast('动态已删除')
      return true
    },
  }
}

export const spacePosts = perUser(createSpacePosts)

/** Returns the posts that still exist. */
export const findPosts = (ids: readonly string[], posts: ReadonlyMap<string, SpacePost>): SpacePost[] =>
  ids.flatMap((id) => posts.get(id) ?? [])
