import { flagChanges } from '@/core/flagChanges'
import { perUser } from '@/core/perUser'
import { changeSurely } from '@/shared/outbox'
import { fetchPost, votePost } from './api'

/** Likes that the user has changed since the posts were loaded. Only one request runs for each post. */
export const postLikes = perUser(() =>
  flagChanges((id, on) =>
    changeSurely(
      () => votePost(id),
      async () => (await fetchPost(id)).liked === on,
    ),
  ),
)
