/*
 * A sheet for choosing one tag, with a search field that narrows the list as the user types. The
 * search text lives only in this component; a choice goes out through onSelect. The picker doesn't
 * close itself after a choice, so the caller has to do that in onSelect.
 */
import { useState } from 'react'
import { Tappable } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import styles from './AgentTagPicker.module.css'
import { FilterOptionRow } from './FilterOptionRow'
import { FilterSheet } from './FilterSheet'

interface AgentTagPickerProps {
  tags: readonly string[]
  selected: string | undefined
  /** undefined stands for all tags */
  onSelect: (tag: string | undefined) => void
  onClose: () => void
}

export function AgentTagPicker({ tags, selected, onSelect, onClose }: AgentTagPickerProps) {
  const [text, setText] = useState('')
  // Trimmed and in lower case, so " RPG " finds "rpg-world". Text made only of spaces counts as no
  // search.
  const query = text.trim().toLowerCase()
  // An empty query is part of every string, so without a search all tags match. The row for all
  // tags is hidden during a search, and the message for no result needs a query: an empty tag list
  // still shows that row.
  const matching = tags.filter((tag) => tag.toLowerCase().includes(query))
  return (
    <FilterSheet title="选择智能体标签" tall onClose={onClose}>
      <div className={styles.search}>
        <Icon name="search" size={20} />
        <TextInput value={text} onChange={setText} hint="搜索标签" label="搜索标签" enterKeyHint="search" wholeWords />
        {query && (
          <Tappable label="清除搜索" className={styles.clear} onTap={() => setText('')}>
            <Icon name="close" size={16} />
          </Tappable>
        )}
      </div>
      {query && matching.length === 0 ? (
        <p className={styles.none}>没有找到这个标签</p>
      ) : (
        <div role="radiogroup" aria-label="标签" className={styles.list}>
          {!query && <FilterOptionRow label="全部" selected={!selected} onTap={() => onSelect(undefined)} />}
          {matching.map((tag) => (
            <FilterOptionRow key={tag} label={tag} selected={tag === selected} onTap={() => onSelect(tag)} />
          ))}
        </div>
      )}
    </FilterSheet>
  )
}
