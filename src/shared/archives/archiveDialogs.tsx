import { useState } from 'react'
import { TextButton } from '@/ui/buttons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormTextField } from '@/ui/form/FormTextField'
import { AppDialog, confirmInDialog, showAppDialog } from '@/ui/sheets'

interface NameDialogProps {
  title: string
  description?: string
  hint: string
  confirmLabel: string
  name?: string
  allowEmpty?: boolean
  testId: string
}

const NAME_LIMIT = 20

function NameDialog(props: NameDialogProps & { onClose: (name?: string) => void }) {
  const { title, description, hint, confirmLabel, allowEmpty, testId, onClose } = props
  const [name, setName] = useState(props.name ?? '')
  const [isMissing, setMissing] = useState(false)
  const confirm = () => {
    if (name.trim() || allowEmpty) onClose(name.trim())
    else setMissing(true)
  }
  return (
    <AppDialog
      title={title}
      actions={
        <>
          <TextButton label="取消" color="var(--text-secondary)" onTap={() => onClose()} />
          <TextButton label={confirmLabel} onTap={confirm} testId={`${testId}-confirm`} />
        </>
      }
    >
      {description && <p style={{ marginBottom: 12 }}>{description}</p>}
      <FormTextField
        value={name}
        onChange={(typed) => {
          setName(typed)
          setMissing(false)
        }}
        hint={hint}
        maxLength={NAME_LIMIT}
        onSubmit={confirm}
        enterKeyHint="done"
        autoFocus
        compact
        testId={testId}
      />
      <FormErrorBanner message={isMissing ? '名字不能为空' : undefined} />
    </AppDialog>
  )
}

/** Returns undefined if the user cancels. The name can only be empty with `allowEmpty`. */
export const askArchiveName = (dialog: NameDialogProps): Promise<string | undefined> =>
  showAppDialog<string>(({ close }) => <NameDialog {...dialog} onClose={close} />)

interface Question {
  readonly title: string
  readonly message: string
  readonly label: string
  readonly destructive?: boolean
  readonly testId?: string
}

export const confirmForArchive = ({ label, testId, ...question }: Question): Promise<boolean> =>
  confirmInDialog({ ...question, yes: label, filled: question.destructive, yesTestId: testId })

/** Asks twice, because messages and memory can't be restored. `loss` describes what will be deleted. */
export const confirmArchiveDeletion = async (name: string, loss: string, testId: string): Promise<boolean> =>
  (await confirmForArchive({
    title: `删除「${name}」？`,
    message: loss,
    label: '继续',
    destructive: true,
    testId: `${testId}-first`,
  })) &&
  (await confirmForArchive({
    title: '再确认一次',
    message: `删除后不能恢复，确定要删除「${name}」吗？`,
    label: '确定删除',
    destructive: true,
    testId: `${testId}-second`,
  }))
