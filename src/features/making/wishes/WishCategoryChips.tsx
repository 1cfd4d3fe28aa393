/*
 * Draws categories as a group of buttons with one pressed, leaving the choice to the parent.
 */
import styles from './WishCategoryChips.module.css'

interface WishCategoryChipsProps<C extends string> {
  categories: readonly C[]
  value: C
  onChange: (category: C) => void
  /** uses several lines, instead of one that scrolls sideways */
  wraps?: boolean
}

/**
 * Generic, so that `onChange` gives back the type of the list: the composer gets a `WishCategory`,
 * the board a string.
 */
export const WishCategoryChips = <C extends string>(props: WishCategoryChipsProps<C>) => (
  <fieldset className={styles.chips} data-wraps={props.wraps ? '' : undefined} aria-label="分类">
    {props.categories.map((category) => (
      <button
        key={category}
        type="button"
        className={styles.chip}
        aria-pressed={category === props.value}
        onClick={() => props.onChange(category)}
      >
        {category}
      </button>
    ))}
  </fieldset>
)
