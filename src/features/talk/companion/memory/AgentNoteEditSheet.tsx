/*
 * Lets the user change one remembered note in a sheet, and keeps the typed text under `place`
 * until it is saved or cancelled. The sheet doesn't store the note itself: it passes the text to
 * `onSave` and closes only if that returns true.
 */
import { useState } from 'react'
import { RestoredNotice } from '@/shared/restoredWork'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { useUnsavedText } from '@/shared/useUnsavedText'
import { FormMainButton, FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { SingleLineFormatter } from '@/ui/form/formatters'
import { showAppSheet } from '@/ui/sheets'
import { NOTE_LIMIT } from './records'

interface NoteEditInput {
  /** The key under which unsaved text is kept. */
  place: string
  note: string
  /** Returns whether the sheet may close. */
  onSave: (typed: string) => Promise<boolean>
}

/**
 * Created once, so that each render passes the same array to the field.
 */
const ONE_LINE = [new SingleLineFormatter()]

function AgentNoteEditSheet({ place, note, onSave, onClose }: NoteEditInput & { onClose: () => void }) {
  const [text, type, restored] = useUnsavedText(place, note)
  const [saving, setSaving] = useState(false)
  const canSave = !saving && text.trim() !== ''
  const save = async () => {
    // The enter key calls this without the button's check, so an empty text or a second save must
    // be stopped here.
    if (!canSave) return
    setSaving(true)
    const isSaved = await onSave(text)
    // Unlocks the field before the result is looked at, so that after a failed save the sheet
    // stays open and the text can be changed and sent again.
    setSaving(false)
    if (!isSaved) return
    unsavedTexts.drop(place)
    onClose()
  }
  // Cancelling discards the typed text. The sheet's own `onClose` doesn't, so text left that way
  // can be restored later.
  const cancel = () => {
    unsavedTexts.drop(place)
    onClose()
  }
  return (
    <FormSheet
      title="修改这条记忆"
      subtitle="改好后 TA 会按新的内容来记"
      onClose={onClose}
      footer={
        <>
          <FormSecondaryButton label="取消" icon="close" onTap={saving ? undefined : cancel} />
          <FormMainButton
            label="保存"
            icon="check"
            busy={saving}
            onTap={canSave ? () => void save() : undefined}
            testId="agent-note-edit-save"
          />
        </>
      }
    >
      <RestoredNotice restored={restored} />
      <FormTextField
        label="记忆"
        value={text}
        onChange={type}
        hint="写下 TA 应该记住的一件事"
        maxLength={NOTE_LIMIT}
        maxLines={5}
        formatters={ONE_LINE}
        onSubmit={() => void save()}
        enterKeyHint="done"
        disabled={saving}
        autoFocus
        testId="agent-note-edit-field"
      />
    </FormSheet>
  )
}

export const openAgentNoteEdit = (input: NoteEditInput) =>
  showAppSheet(({ close }) => <AgentNoteEditSheet {...input} onClose={close} />)
