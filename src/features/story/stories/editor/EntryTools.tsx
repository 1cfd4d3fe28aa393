import { FormIconButton } from '@/ui/form/FormButtons'
import { RemoveEntryButton } from '@/ui/form/RemoveEntryButton'
import styles from './editor.module.css'
import { type EntriesChange, moveEntry, removeEntry } from './entries'

interface EntryToolsProps<E> {
  entries: readonly E[]
  index: number
  removeLabel: string
  /** What the author has written into the entry. */
  texts: readonly string[]
  onChange: (change: EntriesChange<E>) => void
}

/** Buttons that move an entry up or down, or remove it. */
export function EntryTools<E extends { readonly key: string }>(props: EntryToolsProps<E>) {
  const { entries, index, removeLabel, texts, onChange } = props
  const key = entries[index]?.key ?? ''
  const move = (step: -1 | 1) => (entries[index + step] ? () => onChange(moveEntry(key, step)) : undefined)
  return (
    <span className={styles.tools}>
      <FormIconButton icon="arrow_upward" label="上移" onTap={move(-1)} />
      <FormIconButton icon="arrow_downward" label="下移" onTap={move(1)} />
      <RemoveEntryButton label={removeLabel} texts={texts} onRemove={() => onChange(removeEntry(key))} />
    </span>
  )
}
