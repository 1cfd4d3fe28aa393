import { SearchField } from '@/ui/form/SearchField'

interface FriendSearchFieldProps {
  value: string
  onChange: (query: string) => void
}

/** Over a list of friends; `searchFriends` finds them. */
export const FriendSearchField = (props: FriendSearchFieldProps) => <SearchField {...props} hint="搜索好友" />
