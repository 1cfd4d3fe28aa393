/*
 * Renders a controlled search input with an icon and a button that empties it. The text lives with
 * the caller: typing and clearing both go through `onChange`, and clearing doesn't submit.
 */
import type { Ref } from 'react'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import styles from './SearchField.module.css'

interface SearchFieldProps {
  /**
   * The intersection lets one ref fit an input as well as a textarea.
   */
  ref: Ref<HTMLInputElement & HTMLTextAreaElement>
  value: string
  onChange: (text: string) => void
  onSubmit: () => void
  onFocus: () => void
}

/**
 * The clear button depends on the exact text, without trimming, so it also appears when the field
 * holds nothing but spaces.
 */
export function SearchField({ ref, value, onChange, onSubmit, onFocus }: SearchFieldProps) {
  return (
    <div className={styles.field}>
      <Icon name="search" size={20} color="var(--text-dim)" />
      <TextInput
        ref={ref}
        className={styles.input}
        value={value}
        onChange={onChange}
        onSubmit={onSubmit}
        onFocus={onFocus}
        hint="搜索智能体、玩家..."
        label="搜索智能体、玩家"
        enterKeyHint="search"
        testId="search-input"
      />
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
