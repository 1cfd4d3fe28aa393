/*
 * Lets the user add and remove an agent's tags. Both the tags and the text being typed live in the
 * form, not in this component, so a typed tag can still be added when the form is saved. Enter and
 * the button take the same path through `add`.
 */
import { useLayoutEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { TextButton } from '@/ui/buttons'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import styles from './form.module.css'
import { LIMITS } from './friendAgentDraft'
import type { FriendAgentForm } from './friendAgentForm'
import { SectionCard } from './SectionCard'

export function TagsSection({ form }: { form: FriendAgentForm }) {
  const tags = useHolder(form.texts, (draft) => draft.tags)
  const text = useHolder(form.newTag)
  const input = useRef<TextField>(null)
  // The form empties the input only after adding the tag, so a refused one stays there to be
  // corrected. The focus goes back because a tap on the button can take it away.
  const add = () => {
    form.addTag()
    input.current?.focus()
  }
  // a new row of tags would push the field under the keyboard
  // biome-ignore lint/correctness/useExhaustiveDependencies: the tags are what moves it
  useLayoutEffect(() => {
    // Without the focus check, tags that are loaded into the form would scroll the page too.
    // `nearest` moves nothing if the input is already in view.
    if (document.activeElement === input.current) input.current?.scrollIntoView({ block: 'nearest' })
  }, [tags])
  return (
    <SectionCard icon="sell" color="var(--amber)" title="标签" subtitle={`${tags.length}/${LIMITS.tags}`}>
      {tags.length > 0 && (
        <div className={styles.tags}>
          {tags.map((tag, place) => (
            // the same tag can occur twice
            <button
              key={tags.indexOf(tag) === place ? tag : place}
              type="button"
              aria-label={`移除标签 ${tag}`}
              onClick={() => form.removeTag(place)}
            >
              <span>{tag}</span>
              <Icon name="close" size={13} />
            </button>
          ))}
        </div>
      )}
      <div className={styles.tagRow}>
        <TextInput
          ref={input}
          value={text}
          onChange={form.newTag.set}
          hint="输入标签，例如：治愈、创作、校园"
          label="新标签"
          maxLength={LIMITS.tag}
          onSubmit={add}
          enterKeyHint="done"
          testId="friend-form-tag"
        />
        <TextButton label="添加" filled height={38} onTap={add} />
      </div>
    </SectionCard>
  )
}
