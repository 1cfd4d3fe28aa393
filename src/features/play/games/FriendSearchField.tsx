import { SearchField } from '@/ui/SearchField'
import styles from './FriendSearchField.module.css'

interface FriendSearchFieldProps {
  value: string
  onChange: (query: string) => void
}

/** Over a list of friends; `searchFriends` finds them. */
export const FriendSearchField = (props: FriendSearchFieldProps) => (
  <SearchField {...props} hint="搜索好友" wholeWords className={styles.field} />
)
