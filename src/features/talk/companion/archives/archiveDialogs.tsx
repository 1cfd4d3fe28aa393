import { useState } from 'react'
import { openArchivePersonaSheet } from '@/features/talk/personas'
import type { ConversationArchive } from '@/shared/archives'
import { TextButton } from '@/ui/buttons'
import { FormTextField } from '@/ui/form/FormTextField'
import { AppDialog, askInDialog, showAppDialog } from '@/ui/sheets'
import { SheetError } from '../settings/pieces'
import type { ArchiveQuestions } from './conversationArchives'

interface NameDialogProps {
  title: string
  description?: string
  hint: string
  confirmLabel: string
  name?: string
  allowEmpty?: boolean
}

const NAME_LIMIT = 20

function NameDialog(props: NameDialogProps & { onClose: (name?: string) => void }) {
  const { title, description, hint, confirmLabel, allowEmpty, onClose } = props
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
          <TextButton label={confirmLabel} onTap={confirm} testId="archive-name-confirm" />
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
        testId="archive-name-input"
      />
      <SheetError message={isMissing ? '名字不能为空' : undefined} />
    </AppDialog>
  )
}

const askName = (dialog: NameDialogProps) =>
  showAppDialog<string>(({ close }) => <NameDialog {...dialog} onClose={close} />)

async function confirm(title: string, message: string, label: string, destructive: boolean, testId?: string) {
  const actions = [
    { label: '取消', value: false, quiet: true },
    { label, value: true, destructive, filled: destructive, testId },
  ]
  return (await askInDialog<boolean>({ title, message, actions })) === true
}

const confirmDelete = async ({ name, messageCount }: ConversationArchive) =>
  (await confirm(
    `删除「${name}」？`,
    `这个档案里的 ${messageCount} 条消息和它的记忆会一起删除。`,
    '继续',
    true,
    'archive-delete-first',
  )) &&
  (await confirm('再确认一次', `删除后不能恢复，确定要删除「${name}」吗？`, '确定删除', true, 'archive-delete-second'))

export const archiveQuestions: ArchiveQuestions = {
  nameNew: () =>
    askName({
      title: '开启新对话？',
      description: '当前对话将被封存为档案，可随时切回继续聊或回看。\n新对话从空白开始，拥有独立的记忆。',
      hint: '给新对话起个名字（可不填）',
      confirmLabel: '开启新对话',
      allowEmpty: true,
    }),
  rename: (name) => askName({ title: '档案改名', hint: '新的名字', confirmLabel: '保存', name }),
  confirmOpen: (name) => confirm(`切换到「${name}」？`, '当前对话会被封存，可随时再切回来。', '切换', false),
  confirmDelete,
  editPersona: async (archive) => (await openArchivePersonaSheet(archive)) !== undefined,
}
