/*
 * Lets the user change the text of a sent message and gives the caller a promise of the outcome.
 * What is typed is kept under `place` through `useUnsavedText`, so both ways out, saving and
 * cancelling, drop it there before they call `close`. Saving waits for `onSave`: success closes
 * the dialog with the trimmed text, while a failure shows its error and leaves the dialog open for
 * another try. While a save runs, the field, the close button and the save button are disabled.
 */
import { useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useBackGuard } from '@/core/router'
import { RestoredNotice } from '@/shared/restoredWork'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { useUnsavedText } from '@/shared/useUnsavedText'
import { IconButton } from '@/ui/buttons'
import { mustWaitForSending } from '@/ui/feedback'
import { FormMainButton } from '@/ui/form/FormButtons'
import { RuneLimitFormatter } from '@/ui/form/formatters'
import { TextInput } from '@/ui/form/TextInput'
import { showAppDialog } from '@/ui/sheets'
import styles from './MessageEditDialog.module.css'

/**
 * Created once outside the component, so each render passes the same array to the field.
 */
const LIMIT = [new RuneLimitFormatter()]

interface MessageEditDialogProps {
  /** The name under which `unsavedTexts` keeps the text. */
  place: string
  /**
   * Also the measure of a change: nothing can be saved while the trimmed text still equals this
   * one, trimmed.
   */
  initialText: string
  /** Saves the new text. The user sees the message of its error. */
  onSave: (text: string) => Promise<unknown>
  /** Called without a text if the user has cancelled. */
  close: (saved?: string) => void
}

/** Changes the text of a sent message. It stays open until the text is saved. */
function MessageEditDialog({ place, initialText, onSave, close }: MessageEditDialogProps) {
  const [typed, type, restored] = useUnsavedText(place, initialText)
  const [isSaving, setSaving] = useState(false)
  const [error, setError] = useState('')
  useBackGuard(() => !mustWaitForSending(isSaving))
  const text = typed.trim()
  // `Array.from` counts code points, so an emoji such as 😀 counts as 1, although its `length` is
  // 2.
  const count = Array.from(typed).length
  // The limit applies to the trimmed text, because that is what `onSave` gets.
  const canSave = !isSaving && text !== '' && text !== initialText.trim() && Array.from(text).length <= 250

  const save = async () => {
    setSaving(true)
    setError('')
    try {
      await onSave(text)
      // Dropped only once `onSave` has succeeded, so a failed attempt doesn't discard the kept
      // text.
      unsavedTexts.drop(place)
      close(text)
    } catch (failure) {
      setError(apiErrorTextOr(failure, '修改失败，请重试'))
      // Only a failure needs this, since success ends in `close`. Without it the field and both
      // buttons would stay disabled.
      setSaving(false)
    }
  }

  const giveUp = () => {
    unsavedTexts.drop(place)
    close()
  }

  return (
    <section className={styles.dialog}>
      <header className={styles.head}>
        <h2 className={styles.title}>修改消息</h2>
        <IconButton icon="close" label="取消" onTap={isSaving ? undefined : giveUp} />
      </header>
      <RestoredNotice restored={restored} />
      <TextInput
        value={typed}
        onChange={type}
        label="消息内容"
        hint="输入新的消息内容"
        minLines={4}
        maxLines={8}
        formatters={LIMIT}
        disabled={isSaving}
        autoFocus
        className={styles.field}
        testId="sim-qq-message-edit-field"
      />
      <div className={styles.under}>
        {error && (
          <span role="alert" className={styles.error} data-testid="sim-qq-message-edit-error">
            {error}
          </span>
        )}
        <span className={styles.count} data-over={count > 250 ? '' : undefined}>
          {count}/250
        </span>
      </div>
      <FormMainButton
        icon="check"
        label="保存修改"
        busy={isSaving}
        busyLabel="保存中..."
        onTap={canSave ? () => void save() : undefined}
        testId="sim-qq-message-edit-save"
      />
    </section>
  )
}

/** Returns the saved text, or undefined if the user has cancelled. */
export const editMessageInDialog = (props: Omit<MessageEditDialogProps, 'close'>): Promise<string | undefined> =>
  showAppDialog<string>(({ close }) => <MessageEditDialog {...props} close={close} />, { width: 520 })
