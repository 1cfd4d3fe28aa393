import type { Ref } from 'react'
import { IconButton } from '../buttons'
import { Icon } from '../Icon'
import styles from './SearchField.module.css'
import { type TextField, TextInput, type TextInputProps } from './TextInput'

type Input = Pick<TextInputProps, 'value' | 'onChange' | 'onSubmit' | 'onFocus' | 'autoFocus' | 'wholeWords' | 'testId'>

interface SearchFieldProps extends Input {
  ref?: Ref<TextField>
  hint: string
  /** the hint stands in the middle until somebody types */
  centred?: boolean
  /** in the title row of a search page */
  inBar?: boolean
  className?: string
}

/** Over a list that follows the typing, or at the head of a page that searches when it is told to. */
export function SearchField({ centred, inBar, className, ...input }: SearchFieldProps) {
  const { value, onChange, hint, testId } = input
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the input inside has a name of its own
    <label
      className={`${styles.field} ${className ?? ''}`}
      data-centred={centred ? '' : undefined}
      data-in-bar={inBar ? '' : undefined}
    >
      <Icon name="search" size={20} />
      <TextInput wholeWords {...input} label={hint} enterKeyHint="search" />
      {value !== '' && (
        <IconButton
          icon="cancel"
          label="清空搜索"
          size={18}
          testId={testId && `${testId}-clear`}
          onTap={() => onChange('')}
        />
      )}
    </label>
  )
}
