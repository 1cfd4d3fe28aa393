import { flagChanges } from '@/core/flagChanges'
import { perUser } from '@/core/perUser'
import { votePost } from './api'

/** Which posts the user likes, beyond what the shown records say. One request for a post at a time. */
export const postLikes = perUser(() => flagChanges(votePost))
