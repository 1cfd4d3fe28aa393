import { SearchField as PlainField } from '@/ui/SearchField'
import styles from './SearchField.module.css'

interface SearchFieldProps {
  value: string
  hint: string
  onChange: (text: string) => void
  onSubmit?: () => void
  /** the keyboard stays open after clearing, for the next word */
  staysOpen?: boolean
  testId?: string
}

/** Looks through a list of the messenger while somebody types. */
export const SearchField = ({ staysOpen, ...field }: SearchFieldProps) => (
  <PlainField {...field} wholeWords endsWhenEmptied={!staysOpen} className={styles.field} />
)
