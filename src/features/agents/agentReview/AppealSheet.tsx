import { useState } from 'react'
import { useUnsavedText } from '@/shared/useUnsavedText'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { FieldFault } from '@/ui/form/FormErrorBanner'
import { FormFieldLabel } from '@/ui/form/FormTextField'
import { TextInput } from '@/ui/form/TextInput'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { countGraphemes } from '@/ui/text/graphemes'
import styles from './AppealSheet.module.css'
import { appealPlace } from './reviewResults'

const SHORTEST = 6
const LONGEST = 200

interface AppealSheetProps {
  agentId: string
  onClose: (reason?: string) => void
}

function AppealSheet({ agentId, onClose }: AppealSheetProps) {
  const [text, write] = useUnsavedText(appealPlace(agentId))
  const [isTouched, setTouched] = useState(false)
  const reason = text.trim()
  const isValid = countGraphemes(reason) >= SHORTEST
  const change = (next: string) => {
    setTouched(true)
    write(next)
  }
  return (
    <AppBottomSheet
      title="申请人工复审"
      padding="0 20px 20px"
      footer={
        <>
          <SecondaryButton label="取消" height={50} onTap={() => onClose()} />
          <PrimaryButton label="提交申请" height={50} onTap={() => (isValid ? onClose(reason) : setTouched(true))} />
        </>
      }
    >
      <p className={styles.explanation}>
        审核员会人工查看智能体当前的内容。请说明为什么你认为它符合规范，理由越清楚，处理越快。如果已经按原因修改好了，直接点「修改智能体」重新提交会更快。
      </p>
      <FormFieldLabel label="复审理由" value={text} maxLength={LONGEST} />
      <div className={styles.field} data-invalid={isTouched && !isValid ? '' : undefined}>
        <TextInput
          value={text}
          onChange={change}
          hint="例如：头像是古风服饰，并没有裸露……"
          label="复审理由"
          minLines={3}
          maxLines={5}
          maxLength={LONGEST}
        />
      </div>
      <FieldFault message={isTouched && !isValid && '请至少填写 6 个字的复审理由'} />
    </AppBottomSheet>
  )
}

/** Asks the author why the rejection is wrong. Returns undefined if the author cancels. */
export const askAppealReason = (agentId: string): Promise<string | undefined> =>
  showAppSheet<string>(({ close }) => <AppealSheet agentId={agentId} onClose={close} />)
