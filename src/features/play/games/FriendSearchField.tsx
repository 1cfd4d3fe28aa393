import { SearchField } from '@/ui/SearchField'
import styles from './FriendSearchField.module.css'

interface FriendSearchFieldProps {
  value: string
  onChange: (query: string) => void
}

/** For a list of friends that is filtered with `searchFriends`. */
export const FriendSearchField = (props: FriendSearchFieldProps) => (
  <SearchField {...props} hint="搜索好友" wholeWords className={styles.field} />
)
