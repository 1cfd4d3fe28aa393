/*
 * Lists the stored search terms as chips and offers to clear them all. The terms come from the
 * shared `searchHistory` holder. Removing or clearing goes through that holder, while a tap on a
 * term is handed to the caller, who runs the search.
 */
import { useHolder } from '@/core/holders'
import { IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { askToClearHistory } from './ClearHistoryDialog'
import styles from './SearchHistorySection.module.css'
import { searchHistory } from './searchHistory'

async function confirmClearing() {
  // Nothing is cleared unless the dialog answers true, so cancelling leaves the history as it is.
  if (await askToClearHistory()) await searchHistory.clearSearchHistory()
}

export function SearchHistorySection({ searchWithTerm }: { searchWithTerm: (term: string) => void }) {
  const terms = useHolder(searchHistory.state)
  // An empty history hides the whole section, including its heading and clear button. The hook
  // stays above this return, as hooks must run in every render.
  if (terms.length === 0) return null
  return (
    <section className={styles.section}>
      <header className={styles.head}>
        <Icon name="history" size={18} color="var(--text-secondary)" />
        <h2 className={styles.title}>搜索历史</h2>
        <IconButton
          icon="delete_outline"
          size={18}
          label="清空搜索历史"
          color="var(--text-dim)"
          onTap={() => void confirmClearing()}
        />
      </header>
      <ul className={styles.terms}>
        {terms.map((term) => (
          <SearchHistoryChip
            key={term}
            term={term}
            onSearch={() => searchWithTerm(term)}
            onRemove={() => void searchHistory.removeSearchHistoryTerm(term)}
          />
        ))}
      </ul>
    </section>
  )
}

interface SearchHistoryChipProps {
  term: string
  onSearch: () => void
  onRemove: () => void
}

/**
 * Searching and removing are sibling buttons, because buttons can't be nested. This way a tap on
 * the cross doesn't also start a search.
 */
const SearchHistoryChip = ({ term, onSearch, onRemove }: SearchHistoryChipProps) => (
  <li className={styles.chip}>
    <button type="button" className={styles.term} onClick={onSearch}>
      <span>{term}</span>
    </button>
    <button type="button" className={styles.remove} aria-label={`删除${term}`} onClick={onRemove}>
      <Icon name="close" size={14} />
    </button>
  </li>
)
