import { IconButton } from '../buttons'
import { Icon } from '../Icon'
import styles from './SearchField.module.css'
import { TextInput } from './TextInput'

interface SearchFieldProps {
  value: string
  onChange: (query: string) => void
  hint: string
  /** the hint stands in the middle until somebody types */
  centred?: boolean
  className?: string
  testId?: string
}

/** Over a list that follows the typing. */
export function SearchField({ value, onChange, hint, centred, className, testId }: SearchFieldProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the input inside has a name of its own
    <label className={`${styles.field} ${className ?? ''}`} data-centred={centred ? '' : undefined}>
      <Icon name="search" size={20} />
      <TextInput
        value={value}
        onChange={onChange}
        hint={hint}
        label={hint}
        wholeWords
        enterKeyHint="search"
        testId={testId}
      />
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
