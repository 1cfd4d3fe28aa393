import { useState } from 'react'
import { TextButton } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { AppDialog, showAppDialog } from '@/ui/sheets'
import { graphemes } from '@/ui/text/graphemes'
import styles from './askText.module.css'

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
          <TextButton label="保存" testId="group-text-save" onTap={() => close(text)} />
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
        testId="group-text"
      />
      <p className={styles.count}>
        {graphemes(text).length}/{maxLength}
      </p>
    </AppDialog>
  )
}

/** Asks for one line. Answers nothing when it was given up, left empty or left as it was. */
export async function askText(question: TextQuestion, current: string): Promise<string | undefined> {
  const text = await showAppDialog<string>(({ close }) => <TextDialog {...question} close={close} />)
  const typed = text?.trim()
  return typed && typed !== current ? typed : undefined
}
