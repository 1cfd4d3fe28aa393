/*
 * Shows the sort orders of the square as a row of text segments, exactly as SQUARE_SORTS lists
 * them, and reports a change to the owner, who holds the value.
 */
import { SQUARE_SORTS, type SquareSort } from './filter'
import styles from './SquareSortControl.module.css'

interface SquareSortControlProps {
  value: SquareSort
  onChange: (sort: SquareSort) => void
}

/**
 * A tap on the selected segment is ignored, unlike in the bar for card types, so onChange always
 * brings a different value.
 */
export const SquareSortControl = ({ value, onChange }: SquareSortControlProps) => (
  <div role="radiogroup" aria-label="排序" className={styles.control} data-testid="square-featured-sort">
    {SQUARE_SORTS.map((sort) => (
      // biome-ignore lint/a11y/useSemanticElements: a radio input can't be drawn as text with an animated underline
      <button
        key={sort.value}
        type="button"
        role="radio"
        aria-checked={sort.value === value}
        className={styles.segment}
        onClick={() => sort.value !== value && onChange(sort.value)}
      >
        {sort.label}
      </button>
    ))}
  </div>
)
