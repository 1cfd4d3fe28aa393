import { useState } from 'react'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { showAppSheet } from '@/ui/sheets'
import { countGraphemes } from '@/ui/text/graphemes'

const SHORTEST = 4
const LONGEST = 300

interface AppealFormSheetProps {
  first: string
  onChange: (text: string) => void
  onClose: (reason?: string) => void
}

function AppealFormSheet({ first, onChange, onClose }: AppealFormSheetProps) {
  const [text, setText] = useState(first)
  const [error, setError] = useState('')
  const submit = () => {
    const reason = text.trim()
    if (countGraphemes(reason) < SHORTEST) setError('请简单说明你认为判断有误的理由（至少 4 个字）')
    else onClose(reason)
  }
  return (
    <FormSheet
      title="申请人工复审"
      subtitle="审核员会人工查看当前内容，处理时间会长一些"
      onClose={() => onClose()}
      footer={<FormMainButton icon="check" label="提交" testId="content-review-appeal-submit" onTap={submit} />}
    >
      <FormTextField
        label="复审理由"
        value={text}
        onChange={(next) => {
          setText(next)
          onChange(next)
          setError('')
        }}
        hint="说明你认为判断有误的理由"
        minLines={3}
        maxLines={5}
        maxLength={LONGEST}
        testId="content-review-appeal-input"
      />
      <FormErrorBanner message={error} />
    </FormSheet>
  )
}

/** Asks the author why the rejection is wrong. Returns undefined if the author cancels. */
export const askAppealReason = (first: string, onChange: (text: string) => void): Promise<string | undefined> =>
  showAppSheet<string>(({ close }) => <AppealFormSheet first={first} onChange={onChange} onClose={close} />)
