import { fetchFollowed } from './api'
import { PeopleListPage } from './PeopleListPage'

/** Whom the user follows. Somebody who is no longer followed stays until the list is loaded anew. */
export default function FollowListPage() {
  return <PeopleListPage title="关注" emptyText="暂无关注" followLabel="关注" load={fetchFollowed} />
}
