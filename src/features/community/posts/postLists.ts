import { type PagedHolder, pagedHolder } from '@/core/pagedHolder'
import { perUser } from '@/core/perUser'
import { isGone } from '@/core/refusals'
import type { Page } from '@/core/router'
import { newlyBlocked } from '@/shared/people/blocked'
import { displayNameOf } from '@/shared/people/displayName'
import { userProfile } from '@/shared/people/userProfile'
import { fetchCommunityPage, fetchPost } from './api'
import type { CommunityPost, PostDetail } from './post'

type PostList = PagedHolder<CommunityPost>

const keyOf = ({ postId }: CommunityPost) => postId

export const communityFeed = perUser(() => pagedHolder<CommunityPost>({ load: fetchCommunityPage, keyOf }))

/** The lists of open pages, and whether they show hidden posts. */
const openLists = new Map<PostList, boolean>()

interface PostListOptions {
  readonly load: (page: number) => ReturnType<typeof fetchCommunityPage>
  readonly showsHidden?: boolean
}

/** Creates a list that is updated when its posts are changed on other pages, until its own page is closed. */
export function createPostList(page: Pick<Page, 'onClose'>, { load, showsHidden = false }: PostListOptions): PostList {
  const list = pagedHolder<CommunityPost>({ load, keyOf })
  openLists.set(list, showsHidden)
  page.onClose(() => openLists.delete(list))
  return list
}

const findLists = () => [[communityFeed, false] as const, ...openLists]

newlyBlocked.watch((blocked) => {
  // lists on the author's own page still show the posts
  for (const [list, showsHidden] of findLists())
    if (!showsHidden) void list.edit((posts) => posts.filter(({ authorId }) => authorId !== blocked?.userId))
})

let shownUser = userProfile.state.get().value

userProfile.state.watch(({ value: user }) => {
  if (!user || user === shownUser) return
  shownUser = user
  const news: Partial<CommunityPost> = {
    authorName: displayNameOf(user.userName),
    authorAvatarUrl: user.avatarUrl,
    authorFrameKey: user.frameKey,
    authorFrameUrl: user.frameUrl,
    authorTitle: user.title,
  }
  // the user's own posts show the new name and picture
  for (const [list] of findLists())
    void list.edit((posts) => posts.map((post) => (post.authorId === user.userId ? { ...post, ...news } : post)))
})

function changeEverywhere(id: string, change: (post: CommunityPost) => CommunityPost | undefined) {
  for (const [list, showsHidden] of findLists())
    void list.edit((posts) =>
      posts.flatMap((post) => {
        if (post.postId !== id) return [post]
        const changed = change(post)
        return changed && (showsHidden || !changed.private) ? [changed] : []
      }),
    )
}

/** Call this when a post was changed or loaded again. */
export const updatePost = (id: string, news: Partial<CommunityPost>): void =>
  changeEverywhere(id, (post) => ({ ...post, ...news }))

export const removePost = (id: string): void => changeEverywhere(id, () => undefined)

/** Loads a post and updates it in all lists. A deleted post is removed from them. */
export async function loadPost(id: string): Promise<PostDetail> {
  try {
    const post = await fetchPost(id)
    updatePost(id, post)
    return post
  } catch (error) {
    if (isGone(error)) removePost(id)
    throw error
  }
}

/** Call this when a change has failed, because the post may differ from what its card shows. */
export const renewPost = (id: string): Promise<PostDetail | undefined> => loadPost(id).catch(() => undefined)
