import { useRef } from 'react'
import { IconButton } from '@/ui/buttons'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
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
export function SearchField({ value, hint, onChange, onSubmit, staysOpen, testId }: SearchFieldProps) {
  const input = useRef<TextField>(null)
  return (
    <div className={styles.field}>
      <Icon name="search" size={20} />
      <TextInput
        ref={input}
        value={value}
        onChange={onChange}
        hint={hint}
        label={hint}
        wholeWords
        enterKeyHint="search"
        onSubmit={() => {
          input.current?.blur()
          onSubmit?.()
        }}
        className={styles.input}
        testId={testId}
      />
      {value.trim() && (
        <IconButton
          icon="cancel"
          size={18}
          label="清空搜索"
          onTap={() => {
            onChange('')
            if (staysOpen) input.current?.focus()
            else input.current?.blur()
          }}
        />
      )}
    </div>
  )
}
