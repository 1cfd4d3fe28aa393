import { fetchFollowed } from './api'
import { PeopleListPage } from './PeopleListPage'

/** The users that the current user follows. Unfollowed users stay in the list until it is reloaded. */
export default function FollowListPage() {
  return <PeopleListPage title="关注" emptyText="暂无关注" followLabel="关注" load={fetchFollowed} />
}
