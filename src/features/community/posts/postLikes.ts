import { flagChanges } from '@/core/flagChanges'
import { perUser } from '@/core/perUser'
import { changeSurely } from '@/shared/outbox'
import { fetchPost, votePost } from './api'

/** Which posts the user likes, beyond what the shown records say. One request for a post at a time. */
export const postLikes = perUser(() =>
  flagChanges((id, on) =>
    changeSurely(
      () => votePost(id),
      async () => (await fetchPost(id)).liked === on,
    ),
  ),
)
