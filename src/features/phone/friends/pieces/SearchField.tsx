import { SearchField as PlainField } from '@/ui/SearchField'
import styles from './SearchField.module.css'

interface SearchFieldProps {
  value: string
  hint: string
  onChange: (text: string) => void
  onSubmit?: () => void
  /** the keyboard stays open when the user clears the text */
  staysOpen?: boolean
  testId?: string
}

/** The search field for the messenger's lists. */
export const SearchField = ({ staysOpen, ...field }: SearchFieldProps) => (
  <PlainField {...field} wholeWords endsWhenEmptied={!staysOpen} className={styles.field} />
)
