/*
 * Shows the notes that the agent took about the user, with buttons to edit, delete or clear them.
 * The texts and the `failed` and `busy` flags come from the holder, which also carries out the
 * changes, so the card keeps no state of its own. A failed load replaces the list with a retry
 * button.
 */
import { useHolder } from '@/core/holders'
import { IconButton, TextButton } from '@/ui/buttons'
import { FormSection } from '@/ui/form/FormSection'
import { openAgentNoteEdit } from './AgentNoteEditSheet'
import type { AgentNotesHolder } from './agentNotes'
import styles from './ConversationMemorySheet.module.css'

interface AgentNotesCardProps {
  notes: AgentNotesHolder
  /** The id of the conversation. It is part of the key for unsaved text. */
  place: string
}

export function AgentNotesCard({ notes, place }: AgentNotesCardProps) {
  const { notes: texts, failed, busy } = useHolder(notes.state)
  const edit = (note: string) => {
    // The note's text is a plain button that stays active while a change is running, unlike the
    // icons, so the check is needed here.
    if (busy) return
    // Notes have no id, so the old text identifies the one to correct. It is also part of the key
    // for unsaved text: for the place "7" and the note "likes tea", the key is "note 7 likes tea".
    // Each differing note thus has its own draft.
    void openAgentNoteEdit({ place: `note ${place} ${note}`, note, onSave: (typed) => notes.correct(note, typed) })
  }
  return (
    <FormSection
      title="TA 记住的事"
      icon="edit_note"
      trailing={texts.length > 0 && <TextButton label="清空" onTap={busy ? undefined : () => void notes.clear()} />}
    >
      <p className={styles.note}>和 TA 聊天时，TA 自己记下的要点。可以直接修改，记错了也可以删掉。</p>
      {failed ? (
        <div className={styles.empty}>
          这部分记忆没加载出来
          <TextButton label="重新加载" onTap={() => void notes.load()} />
        </div>
      ) : texts.length === 0 ? (
        <p className={styles.empty}>TA 还没有特别记住什么</p>
      ) : (
        <ul className={styles.notes}>
          {texts.map((note, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the agent may have noted the same text twice
            <li key={`${place} ${note}`}>
              <button type="button" className={styles.noteText} onClick={() => edit(note)}>
                {note}
              </button>
              <IconButton
                icon="edit"
                size={17}
                label="修改这条记忆"
                onTap={busy ? undefined : () => edit(note)}
                testId={`agent-note-edit-${place}`}
              />
              <IconButton
                icon="delete_outline"
                size={18}
                label="删除这条记忆"
                onTap={busy ? undefined : () => void notes.remove(note)}
                testId={`agent-note-delete-${place}`}
              />
            </li>
          ))}
        </ul>
      )}
    </FormSection>
  )
}
