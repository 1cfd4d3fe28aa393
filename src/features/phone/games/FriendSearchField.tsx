import { IconButton } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import styles from './FriendSearchField.module.css'

interface FriendSearchFieldProps {
  value: string
  onChange: (query: string) => void
}

/** Over a list of friends; `searchFriends` finds them. */
export const FriendSearchField = ({ value, onChange }: FriendSearchFieldProps) => (
  <div className={styles.field}>
    <Icon name="search" size={20} />
    <TextInput value={value} onChange={onChange} hint="搜索好友" label="搜索好友" wholeWords enterKeyHint="search" />
    {value !== '' && <IconButton icon="cancel" label="清空搜索" size={18} onTap={() => onChange('')} />}
  </div>
)
