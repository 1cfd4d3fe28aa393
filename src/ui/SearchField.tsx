import type { Ref } from 'react'
import { type TextField, TextInput, type TextInputProps } from './form/TextInput'
import { Icon } from './Icon'
import styles from './SearchField.module.css'

type SearchFieldProps = Pick<
  TextInputProps,
  'value' | 'onChange' | 'onFocus' | 'autoFocus' | 'wholeWords' | 'testId'
> & {
  ref?: Ref<TextField>
  /** what is searched, also for screen readers */
  hint: string
  onSubmit: () => void
}

/** A rounded field with a magnifier; the keyboard's key searches, and the cross empties it. */
export function SearchField(props: SearchFieldProps) {
  const { value, onChange, hint, testId = 'search-input' } = props
  return (
    <div className={styles.field}>
      <Icon name="search" size={20} color="var(--text-dim)" />
      <TextInput {...props} className={styles.input} label={hint} enterKeyHint="search" testId={testId} />
      {value !== '' && (
        <button
          type="button"
          className={styles.clear}
          aria-label="清除"
          // the keyboard stays as it is
          onPointerDown={(event) => event.preventDefault()}
          onClick={() => onChange('')}
        >
          <Icon name="close" size={14} />
        </button>
      )}
    </div>
  )
}
