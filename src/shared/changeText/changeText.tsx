import { unsavedTexts } from '@/shared/unsavedTexts'
import { useUnsavedText } from '@/shared/useUnsavedText'
import { TextButton } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { AppDialog, showAppDialog } from '@/ui/sheets'
import { graphemes } from '@/ui/text/graphemes'
import styles from './changeText.module.css'

interface TextQuestion {
  title: string
  hint: string
  current: string
  maxLength: number
  /** The name under which `unsavedTexts` keeps what the user has typed, until it is saved or the user cancels. */
  place: string
}

function TextDialog(props: TextQuestion & { close: (text?: string) => void }) {
  const { title, hint, current, maxLength, place, close } = props
  const [text, setText] = useUnsavedText(place, current)
  const cancel = () => {
    unsavedTexts.drop(place)
    close()
  }
  return (
    <AppDialog
      title={title}
      actions={
        <>
          <TextButton label="取消" color="var(--text-secondary)" onTap={cancel} />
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

interface TextSetting extends TextQuestion {
  save: (text: string) => Promise<boolean>
}

/** Lets the user change a short text. Nothing is saved if they cancel, or if the text is empty or unchanged. */
export async function changeText({ save, ...question }: TextSetting): Promise<void> {
  const { current, place } = question
  const typed = await showAppDialog<string>(({ close }) => <TextDialog {...question} close={close} />)
  const text = typed?.trim()
  if (text === undefined) return
  if (!text || text === current || (await save(text))) unsavedTexts.drop(place)
}
