import { useState } from 'react'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { TextButton } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { AppDialog, showAppDialog } from '@/ui/sheets'
import { graphemes } from '@/ui/text/graphemes'
import styles from './changeText.module.css'

interface TextQuestion {
  title: string
  hint: string
  value: string
  maxLength: number
}

function TextDialog({ title, hint, value, maxLength, close }: TextQuestion & { close: (text?: string) => void }) {
  const [text, setText] = useState(value)
  return (
    <AppDialog
      title={title}
      actions={
        <>
          <TextButton label="取消" color="var(--text-secondary)" onTap={() => close()} />
          <TextButton label="保存" testId="change-text-save" onTap={() => close(text)} />
        </>
      }
    >
      <TextInput
        value={text}
        onChange={setText}
        label={title}
        hint={hint}
        maxLength={maxLength}
        onSubmit={() => close(text)}
        enterKeyHint="done"
        autoFocus
        className={styles.field}
        testId="change-text"
      />
      <p className={styles.count}>
        {graphemes(text).length}/{maxLength}
      </p>
    </AppDialog>
  )
}

interface TextSetting extends Omit<TextQuestion, 'value'> {
  current: string
  /** The name under which `unsavedTexts` keeps the text if saving fails. The dialog then opens with it. */
  place: string
  save: (text: string) => Promise<boolean>
}

/** Lets the user change a short text. Nothing is saved if they cancel, or if the text is empty or unchanged. */
export async function changeText({ current, place, save, ...question }: TextSetting): Promise<void> {
  const value = unsavedTexts.read(place) ?? current
  const typed = await showAppDialog<string>(({ close }) => <TextDialog {...question} value={value} close={close} />)
  const text = typed?.trim()
  if (text === undefined) return
  unsavedTexts.drop(place)
  if (!text || text === current) return
  unsavedTexts.keep(place, text)
  if (await save(text)) unsavedTexts.drop(place)
}
