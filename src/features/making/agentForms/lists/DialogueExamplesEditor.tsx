/*
 * Edits a list of sample exchanges, each one user line with one to four agent replies. useRows
 * gives every example an id, which the cards use as key and for their updates and removals. A card
 * holds no state: it derives its reply fields from the example and sends back just the field that
 * changed, and the new list then goes out through onChanged.
 */
import { Tappable, TextButton } from '@/ui/buttons'
import { FormIconButton } from '@/ui/form/FormButtons'
import { FormBox } from '@/ui/form/FormNotice'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import { RemoveEntryButton } from '@/ui/form/RemoveEntryButton'
import { Icon } from '@/ui/Icon'
import type { DialogueExample } from '../agentDraft'
import { LIMITS } from '../formChecks'
import { EditorHead } from '../parts/EditorHead'
import { useRows } from '../parts/useRows'
import { MOST_EXAMPLES } from '../readAgentDraft'
import styles from './lists.module.css'

/**
 * Caps the reply fields drawn in one card; the button for another reply disappears once four are
 * there.
 */
const MOST_REPLIES = 4
/**
 * Starts with one blank reply, so a new card already has a field for the answer.
 */
const NEW_EXAMPLE: DialogueExample = { userText: '', agentReplies: [''] }

interface DialogueExamplesEditorProps {
  examples: readonly DialogueExample[]
  /** Called with the whole new list after every change. */
  onChanged: (examples: readonly DialogueExample[]) => void
}

/** Examples of what users may say and how the agent answers. */
export function DialogueExamplesEditor({ examples, onChanged }: DialogueExamplesEditorProps) {
  const { rows, add, remove, update } = useRows({ given: examples, onChanged })
  // Both the cards and the counter work from this capped list, so the count can't exceed
  // MOST_EXAMPLES.
  const shown = rows.slice(0, MOST_EXAMPLES)
  // Undefined once the list is full, which leaves the add button without an action. The large
  // button for the first example uses the same value but is drawn only while the list is empty.
  const addExample = shown.length < MOST_EXAMPLES ? () => add(NEW_EXAMPLE) : undefined
  return (
    <section className={styles.editor} data-testid="dialogue-examples">
      <EditorHead icon="forum" title="说话示例（可选）" count={`${shown.length}/${MOST_EXAMPLES}`}>
        <FormIconButton icon="add" label="添加说话示例" onTap={addExample} />
      </EditorHead>
      {shown.length === 0 && (
        <Tappable className={styles.first} onTap={addExample}>
          <Icon name="add_comment" size={20} />
          添加示例
        </Tappable>
      )}
      {shown.map(({ id, value }, index) => (
        <ExampleCard
          key={id}
          place={index + 1}
          example={value}
          onChange={(fields) => update(id, fields)}
          onRemove={() => remove(id)}
        />
      ))}
    </section>
  )
}

interface ExampleCardProps {
  place: number
  example: DialogueExample
  /**
   * Receives only the changed fields, so editing the user line leaves the replies out of the
   * update, and the reverse.
   */
  onChange: (fields: Partial<DialogueExample>) => void
  onRemove: () => void
}

function ExampleCard({ place, example, onChange, onRemove }: ExampleCardProps) {
  const { userText } = example
  // An example without replies still shows one blank field. That blank is only for display until
  // the user types in it or adds another reply. The changes below build on this list, not on
  // example.agentReplies.
  const replies = example.agentReplies.length > 0 ? example.agentReplies.slice(0, MOST_REPLIES) : ['']
  // Builds a new array instead of changing the old one, which is readonly: with replies a and b,
  // setReply(1, 'c') sends a and c.
  const setReply = (at: number, text: string) =>
    onChange({ agentReplies: replies.map((reply, index) => (index === at ? text : reply)) })
  return (
    <FormBox>
      <div className={styles.cardHead}>
        <span className={styles.place}>{place}</span>
        <RemoveEntryButton label="删除这组示例" texts={[userText, ...replies]} onRemove={onRemove} />
      </div>
      <FormTextField
        label="用户会说"
        uncounted
        value={userText}
        onChange={(text) => onChange({ userText: text })}
        hint="输入一句可能出现的话"
        maxLength={LIMITS.userText}
        maxLines={4}
      />
      {replies.map((reply, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a reply has no id
        <div key={index}>
          <FormFieldLabel label={index === 0 ? 'TA 会回复' : '继续回复'} />
          <span className={styles.reply}>
            <FormTextField
              value={reply}
              onChange={(text) => setReply(index, text)}
              hint="输入符合角色口吻的回复"
              maxLength={LIMITS.reply}
              maxLines={4}
            />
            {replies.length > 1 && (
              <RemoveEntryButton
                icon="remove_circle_outline"
                label="删除这条回复"
                texts={[reply]}
                onRemove={() => onChange({ agentReplies: replies.filter((_, at) => at !== index) })}
              />
            )}
          </span>
        </div>
      ))}
      {replies.length < MOST_REPLIES && (
        <TextButton label="增加一条回复" onTap={() => onChange({ agentReplies: [...replies, ''] })} />
      )}
    </FormBox>
  )
}
