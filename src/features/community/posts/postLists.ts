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

/** The posts of everybody. */
export const communityFeed = perUser(() => pagedHolder<CommunityPost>({ load: fetchCommunityPage, keyOf }))

/** Lists of open pages, each with whether it shows its author's hidden posts. */
const openLists = new Map<PostList, boolean>()

interface PostListOptions {
  readonly load: (page: number) => ReturnType<typeof fetchCommunityPage>
  readonly showsHidden?: boolean
}

/** A list of posts that follows what happens to them, on whatever page, as long as its own page lives. */
export function createPostList(page: Pick<Page, 'onClose'>, { load, showsHidden = false }: PostListOptions): PostList {
  const list = pagedHolder<CommunityPost>({ load, keyOf })
  openLists.set(list, showsHidden)
  page.onClose(() => openLists.delete(list))
  return list
}

const findLists = () => [[communityFeed, false] as const, ...openLists]

newlyBlocked.watch((blocked) => {
  // their own page still shows what they wrote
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
  // what the user wrote shows them as they are now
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

/** For whoever has read or done something newer. */
export const updatePost = (id: string, news: Partial<CommunityPost>): void =>
  changeEverywhere(id, (post) => ({ ...post, ...news }))

export const removePost = (id: string): void => changeEverywhere(id, () => undefined)

/** A post as it stands now, also in each list; it leaves them when it is gone. */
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

/** After a failure: the post isn't what its card says, or nobody knows what it is now. */
export const renewPost = (id: string): Promise<PostDetail | undefined> => loadPost(id).catch(() => undefined)
