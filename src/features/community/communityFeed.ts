/*
 * Holds the paged community feed per user and lets other code remove or patch a post in it by
 * `postId`. An id that isn't in the list leaves the posts as they were.
 */
import { pagedHolder } from '@/core/pagedHolder'
import { perUser } from '@/core/perUser'
import { fetchCommunityPage } from './api'
import type { CommunityPost } from './post'

/** The posts of everybody. */
export const communityFeed = perUser(() =>
  pagedHolder<CommunityPost>({ load: fetchCommunityPage, keyOf: ({ postId }) => postId }),
)

export const removePostFromFeed = (id: string): void =>
  void communityFeed.edit((posts) => posts.filter(({ postId }) => postId !== id))

/** For whoever has read something newer of a post. */
export const updatePostInFeed = (id: string, news: Partial<CommunityPost>): void =>
  void communityFeed.edit((posts) => posts.map((post) => (post.postId === id ? { ...post, ...news } : post)))
