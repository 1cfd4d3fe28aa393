/*
 * Shows the users who follow the current user, through `PeopleListPage` with its own texts.
 */
import { fetchFans } from './api'
import { PeopleListPage } from './PeopleListPage'

export default function FansPage() {
  return (
    <PeopleListPage
      title="粉丝"
      emptyText="暂无粉丝"
      followLabel="回关"
      failedText="请检查网络后重试"
      load={fetchFans}
    />
  )
}
