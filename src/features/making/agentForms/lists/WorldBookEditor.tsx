/*
 * Edits background facts about an agent's world, each with a text and optional keywords. The
 * parent turns entries into rows with ids through useRows and draws one memoised card per row.
 * Cards reach the row functions through a shared ref and send partial changes under their id.
 * Keyword lists are edited by a chip input that keeps the half-typed word to itself and reports
 * only finished changes.
 */
import { memo, useRef, useState } from 'react'
import { Tappable } from '@/ui/buttons'
import { FormBox } from '@/ui/form/FormNotice'
import { FormTag } from '@/ui/form/FormTag'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import { RemoveEntryButton } from '@/ui/form/RemoveEntryButton'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { countGraphemes } from '@/ui/text/graphemes'
import type { WorldBookEntry } from '../agentDraft'
import { LIMITS } from '../formChecks'
import { EditorHead } from '../parts/EditorHead'
import { onceAimed } from '../parts/onceAimed'
import { useRows } from '../parts/useRows'
import { MOST_ENTRIES } from '../readAgentDraft'
import styles from './lists.module.css'

const NEW_ENTRY: WorldBookEntry = { keywords: [], secondaryKeywords: [], content: '' }

/** A new entry is visible, but only counts once it has a text or a keyword. */
const isSomething = ({ keywords, content }: WorldBookEntry) => content.trim() !== '' || keywords.length > 0

interface WorldBookEditorProps {
  entries: readonly WorldBookEntry[]
  /** Called with the whole new list after every change. */
  onChanged: (entries: readonly WorldBookEntry[]) => void
}

/** The editor for facts about an agent's world. */
export function WorldBookEditor({ entries, onChanged }: WorldBookEditorProps) {
  // Cards, counter and limit all go by rows rather than entries, so a new card that is still blank
  // already takes up a place.
  const { rows, add, remove, update } = useRows({ given: entries, onChanged, isTold: isSomething })
  // a ref, so that a card is only rendered again when its own entry changes: there may be thirty
  const actions = useRef({ remove, update })
  // Refreshed on every render, since a card that skipped rendering would otherwise go on calling
  // the functions of an earlier render. The ref object itself stays the same, so passing it down
  // doesn't defeat memo.
  actions.current = { remove, update }
  return (
    <section className={styles.editor} data-testid="world-book">
      <EditorHead
        icon="menu_book"
        title="世界书"
        count={rows.length > 0 ? `${rows.length}/${MOST_ENTRIES}` : undefined}
      />
      <p className={styles.explanation}>
        为角色的世界观补充背景设定。填写关键词后，只有对话中出现关键词才会注入；不填关键词则每次对话都生效。
      </p>
      {rows.map(({ id, value }, index) => (
        <WorldBookEntryCard key={id} id={id} place={index + 1} entry={value} actions={actions} />
      ))}
      {rows.length < MOST_ENTRIES && (
        <Tappable className={styles.add} onTap={() => add(NEW_ENTRY)}>
          <Icon name="add_circle_outline" size={18} />
          添加世界书条目
        </Tappable>
      )}
    </section>
  )
}

interface EntryActions {
  remove(id: number): void
  update(id: number, fields: Partial<WorldBookEntry>): void
}

interface WorldBookEntryCardProps {
  id: number
  place: number
  entry: WorldBookEntry
  /**
   * The ref itself, not the functions in it; passing remove and update directly would tie each
   * card's rendering to their identity.
   */
  actions: { readonly current: EntryActions }
}

/**
 * The default shallow comparison applies, so entry must keep its identity while unchanged.
 * Removing entry 2 of 5 still renders the later cards again, because their place moves from 3, 4,
 * 5 to 2, 3, 4.
 */
const WorldBookEntryCard = memo(({ id, place, entry, actions }: WorldBookEntryCardProps) => {
  const { keywords, secondaryKeywords, content } = entry
  // Reads current when called, not when rendered, and so gets the latest update function.
  const change = (fields: Partial<WorldBookEntry>) => actions.current.update(id, fields)
  // Having at least one keyword switches the tag and reveals the secondary keywords. Removing the
  // last keyword only hides those: the change sends keywords alone, so they show again once a
  // keyword is added. The key on the tag's span makes React mount it anew on each switch.
  const isTriggered = keywords.length > 0
  return (
    <FormBox>
      <div className={styles.cardHead}>
        <b>条目 {place}</b>
        <span key={isTriggered ? 'triggered' : 'constant'} className={styles.mode}>
          {isTriggered ? <FormTag text="关键词触发" /> : <FormTag text="常驻生效" color="var(--mint)" />}
        </span>
        <RemoveEntryButton
          icon="close"
          label={`删除条目 ${place}`}
          texts={[content, ...keywords]}
          onRemove={() => actions.current.remove(id)}
        />
      </div>
      <KeywordChipInput keywords={keywords} hint="+ 关键词" onChange={(words) => change({ keywords: words })} />
      {isTriggered && (
        <>
          <p className={styles.explanation}>
            <b>还需同时出现</b> 选填，用来限定"剑"这类太宽泛的词
          </p>
          <KeywordChipInput
            keywords={secondaryKeywords}
            hint="+ 限定词"
            onChange={(words) => change({ secondaryKeywords: words })}
          />
        </>
      )}
      <FormTextField
        value={content}
        onChange={(text) => change({ content: text })}
        hint="这条背景设定的内容，例如：龙纹城是大陆最北的港口城市，终年飘雪…"
        maxLength={LIMITS.entry}
        minLines={2}
        maxLines={12}
      />
      <FormFieldLabel label="" value={content} maxLength={LIMITS.entry} />
    </FormBox>
  )
})

interface KeywordChipInputProps {
  keywords: readonly string[]
  hint: string
  onChange: (keywords: readonly string[]) => void
}

/**
 * The input vanishes when the list reaches LIMITS.keywords and returns after a chip is removed.
 */
function KeywordChipInput({ keywords, hint, onChange }: KeywordChipInputProps) {
  const [typed, setTyped] = useState('')
  const field = useRef<TextField>(null)
  // Surrounding spaces are dropped before the checks. A blank or overlong word stays in the field,
  // so it can be corrected. A duplicate clears the field without calling onChange, which also
  // keeps the words unique, as the chip keys and the removal by value require.
  const addWord = () => {
    const word = typed.trim()
    if (word === '' || countGraphemes(word) > LIMITS.keyword) return
    setTyped('')
    if (!keywords.includes(word)) onChange([...keywords, word])
  }
  return (
    <div className={styles.chips}>
      {keywords.map((word) => (
        <span key={word} className={styles.chip}>
          {word}
          <button
            type="button"
            aria-label={`删除 ${word}`}
            onClick={() => onChange(keywords.filter((other) => other !== word))}
          >
            <Icon name="close" size={12} />
          </button>
        </span>
      ))}
      {keywords.length < LIMITS.keywords && (
        <TextInput
          ref={field}
          className={styles.keyword}
          value={typed}
          onChange={setTyped}
          hint={hint}
          label={hint}
          enterKeyHint="done"
          onSubmit={() => {
            addWord()
            // Puts the focus back so that several keywords can be entered in a row. The ref is
            // null whenever the input isn't drawn, hence the optional call.
            field.current?.focus()
          }}
          onBlur={() => onceAimed(addWord)}
        />
      )}
    </div>
  )
}
