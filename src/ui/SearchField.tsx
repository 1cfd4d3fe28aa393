import type { CSSProperties, Ref } from 'react'
import { type TextField, TextInput, type TextInputProps } from './form/TextInput'
import { Icon } from './Icon'
import styles from './SearchField.module.css'

type SearchFieldProps = Pick<
  TextInputProps,
  'value' | 'onChange' | 'onFocus' | 'autoFocus' | 'wholeWords' | 'testId'
> & {
  ref?: Ref<TextField>
  /** what can be searched; screen readers read it, too */
  hint: string
  /** the keyboard closes by itself */
  onSubmit?: () => void
  /** the hint is centred until the user types */
  centred?: boolean
  /** clearing the text ends the search and closes the keyboard */
  endsWhenEmptied?: boolean
  /** for another background, height or corners */
  className?: string
}

const closeKeyboard = () => {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** A search field, for filtering a list while typing or at the top of a search page. */
export function SearchField(props: SearchFieldProps) {
  const { onSubmit, centred, endsWhenEmptied, className = '', testId = 'search-input', ...input } = props
  const { value, onChange, hint } = input
  const submit = () => {
    if (!onSubmit || value.trim()) closeKeyboard()
    onSubmit?.()
  }
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the input inside has a name of its own
    <label className={`${styles.field} ${className}`} data-centred={centred ? '' : undefined}>
      <Icon name="search" size={20} color="var(--text-dim)" />
      <TextInput
        {...input}
        className={styles.input}
        style={{ '--letters': hint.length } as CSSProperties}
        label={hint}
        enterKeyHint="search"
        onSubmit={submit}
        testId={testId}
      />
      {value !== '' && (
        <button
          type="button"
          className={styles.clear}
          aria-label="清空搜索"
          data-testid={`${testId}-clear`}
          // keeps the focus in the field, and with it the keyboard
          onPointerDown={(event) => event.preventDefault()}
          onClick={() => {
            if (endsWhenEmptied) closeKeyboard()
            onChange('')
          }}
        >
          <Icon name="close" size={14} />
        </button>
      )}
    </label>
  )
}
