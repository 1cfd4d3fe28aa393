import { useHolder } from '@/core/holders'
import { askForUnsaved } from '@/shared/askForUnsaved'
import { replaceText } from '@/shared/replaceText'
import { RestoredNotice } from '@/shared/restoredWork'
import { FormMainButton, FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { showAppSheet } from '@/ui/sheets'
import { LoadErrorView, LoadingView } from '@/ui/states'
import styles from '../memory/ConversationMemorySheet.module.css'
import { CONSTRAINT_LIMIT, type ConstraintHolder, createConversationConstraint } from './conversationConstraint'

interface ConstraintSheetProps {
  constraint: ConstraintHolder
  onClose: (isSaved?: boolean) => void
}

function ConversationConstraintSheet({ constraint, onClose }: ConstraintSheetProps) {
  const { loading, saving, loadError, saveError, savedValue, text } = useHolder(constraint.state)

  const save = async () => {
    if (await constraint.save()) onClose(true)
  }
  const clear = () => replaceText({ get: () => constraint.state.get().text, set: constraint.type })
  const isReady = !loading && loadError === undefined
  const isChanged = text.trim() !== savedValue
  const buttons = (
    <>
      <FormSecondaryButton label="清空" icon="restart_alt" onTap={saving || !text ? undefined : clear} />
      <FormMainButton
        icon="check"
        label="保存"
        busy={saving}
        busyLabel="保存中"
        onTap={isChanged ? () => void save() : undefined}
      />
    </>
  )
  return (
    <FormSheet
      icon="tips_and_updates"
      title="对话约束"
      onClose={() => onClose(false)}
      footer={isReady && buttons}
      testId="constraint-sheet"
    >
      {isReady ? (
        <>
          <RestoredNotice restored={constraint.restored} />
          <FormTextField
            label="希望 TA 怎样和你说话"
            value={text}
            onChange={constraint.type}
            hint="例如：少用反问；不要替我做决定；保持克制、自然的语气"
            maxLength={CONSTRAINT_LIMIT}
            minLines={6}
            maxLines={10}
            disabled={saving}
            testId="constraint-field"
          />
          <FormErrorBanner message={saveError} />
        </>
      ) : (
        <div className={styles.room}>
          {loading ? (
            <LoadingView />
          ) : (
            <LoadErrorView compact message={loadError} retryLabel="重试" onRetry={() => void constraint.load()} />
          )}
        </div>
      )}
    </FormSheet>
  )
}

export function openConversationConstraint(agentId: string) {
  const constraint = createConversationConstraint(agentId, () => askForUnsaved('对话约束在别处改过'))
  void constraint.load()
  return showAppSheet<boolean>(({ close }) => <ConversationConstraintSheet constraint={constraint} onClose={close} />, {
    heightShare: 0.82,
  }).finally(constraint.close)
}
