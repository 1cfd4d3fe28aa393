/*
 * Draws the page for choosing an agent's tags, from presets or by typing. The picker holds both
 * the selected tags and the typed text, so the list, the presets and the input row stay in step by
 * reading the same state. Confirming closes the page with the result of finish, which first tries
 * to add text that was typed but not added.
 */
import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard, usePage, usePageHolder } from '@/core/router'
import type { TagEntry } from '@/shared/records/references'
import { IconButton, PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { confirmLeaving } from '../confirmLeaving'
import styles from './TagPickerPage.module.css'
import {
  canAddTag,
  createTagPicker,
  isCustomTag,
  LONGEST_TAG,
  MOST_TAGS,
  presetTagGroups,
  type TagPicker,
} from './tagPicker'

export default function TagPickerPage({ tags }: { tags: readonly TagEntry[] }) {
  const page = usePage()
  // The given tags are the starting selection and also what isChanged compares with later.
  const picker = usePageHolder(() => createTagPicker(tags))
  const { selected } = useHolder(picker.state)
  // May be above the maximum if the agent came with more tags, as in 9 / 8, so the check for a
  // full list uses >= and not equality.
  const count = selected.length
  // Leaving is free while nothing has changed. Otherwise the user's answer decides, and typed text
  // that wasn't added counts as a change too.
  useBackGuard(() => !picker.isChanged() || confirmLeaving('确认选择'))
  return (
    <PageFrame
      title="选择标签"
      fixed
      testId="tag-page"
      footer={
        <div className={styles.bar}>
          <span className={styles.count}>
            {count} / {MOST_TAGS}
          </span>
          <div className={styles.confirm} data-empty={count === 0}>
            <PrimaryButton
              label={count > 0 ? `确认选择 (${count})` : '确认选择'}
              glow={count > 0}
              onTap={() => page.close(picker.finish())}
            />
          </div>
        </div>
      }
    >
      <div className={styles.list} {...closeKeyboardOnDrag}>
        <h2 className={styles.heading}>
          已选标签
          <small>
            {count} / {MOST_TAGS}
          </small>
        </h2>
        {count === 0 ? (
          <div className={styles.none}>
            <Icon name="label_outlined" size={24} />
            <b>还没有选择标签</b>
            <span>从下方预设中选择或自定义添加</span>
          </div>
        ) : (
          <ul className={`${styles.chips} ${styles.chosen}`}>
            {selected.map((tag) => (
              <li key={tag.key} className={styles.selected}>
                {isCustomTag(tag) && <Icon name="edit" size={12} />}
                {tag.name}
                <IconButton icon="close" size={14} label={`移除 ${tag.name}`} onTap={() => picker.remove(tag)} />
              </li>
            ))}
          </ul>
        )}
        <h2 className={styles.heading}>
          自定义标签
          <small>最多{LONGEST_TAG}字</small>
        </h2>
        <CustomTagInput picker={picker} />
        {presetTagGroups.map((group) => (
          <section key={group.title}>
            <h2 className={styles.heading}>{group.title}</h2>
            <div className={styles.chips}>
              {group.tags.map((tag) => {
                // Comparing keys is enough even for saved tags with another id, because the picker
                // has swapped them for the presets of the same name. When the list is full, only
                // presets that aren't chosen are disabled, so the user can still take one back.
                const isChosen = selected.some(({ key }) => key === tag.key)
                return (
                  <button
                    key={tag.key}
                    type="button"
                    className={styles.preset}
                    aria-pressed={isChosen}
                    disabled={!isChosen && count >= MOST_TAGS}
                    onClick={() => picker.toggle(tag)}
                  >
                    {isChosen && <Icon name="check" size={14} />}
                    {tag.name}
                  </button>
                )
              })}
            </div>
          </section>
        ))}
      </div>
    </PageFrame>
  )
}

function CustomTagInput({ picker }: { picker: TagPicker }) {
  const state = useHolder(picker.state)
  const field = useRef<TextField>(null)
  const submit = () => {
    // The keyboard closes only if the tag was added. Refused text stays in the focused field,
    // ready to be corrected.
    if (picker.submit()) field.current?.blur()
  }
  // Emptying the text also takes back the unsaved change it stood for.
  const clear = () => {
    picker.setInput('')
    field.current?.blur()
  }
  // The button has no action while the text can't be added, but the enter key still calls submit,
  // which then explains a full list or a duplicate in a toast. Five emoji, for instance, fit the
  // field's eight characters but are ten code units long, so the button stays inactive.
  return (
    <div className={styles.inputRow}>
      <div className={styles.field}>
        <TextInput
          ref={field}
          value={state.input}
          onChange={picker.setInput}
          maxLength={LONGEST_TAG}
          hint="输入自定义标签名称"
          label="自定义标签"
          enterKeyHint="done"
          onSubmit={submit}
        />
        {state.input && <IconButton icon="cancel" size={18} label="清空" onTap={clear} />}
      </div>
      <SecondaryButton label="添加" height={46} expand={false} onTap={canAddTag(state) ? submit : undefined} />
    </div>
  )
}
