import { useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useBackGuard } from '@/core/router'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { IconButton } from '@/ui/buttons'
import { mustWaitForSending } from '@/ui/feedback'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormSheet } from '@/ui/form/FormSheet'
import { roundedFieldBorder } from '@/ui/form/roundedFieldBorder'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { showAppSheet } from '@/ui/sheets'
import { countGraphemes } from '@/ui/text/graphemes'
import type { FriendSettings } from '../friendSettings'
import styles from './RemarkSheet.module.css'

const LONGEST = 40

function RemarkSheet({ settings, onClose }: { settings: FriendSettings; onClose: () => void }) {
  const place = `remark ${settings.agentId}`
  const [text, setText] = useState(() => unsavedTexts.read(place) ?? settings.state.get().chat.remark)
  const [isSaving, setSaving] = useState(false)
  const [error, setError] = useState<string>()
  // If the sheet were closed now, it couldn't show whether saving has worked.
  useBackGuard(() => !mustWaitForSending(isSaving))
  const border = roundedFieldBorder(14)

  async function save() {
    if (isSaving) return
    setSaving(true)
    setError(undefined)
    unsavedTexts.keep(place, text)
    try {
      await settings.saveRemark(text)
      unsavedTexts.drop(place)
      onClose()
    } catch (failure) {
      setError(apiErrorTextOr(failure, '备注保存失败，请重试'))
      setSaving(false)
    }
  }
  function giveUp() {
    if (isSaving) return
    unsavedTexts.drop(place)
    onClose()
  }
  return (
    <FormSheet
      title="设置备注"
      onClose={giveUp}
      testId="remark-sheet"
      footer={
        <FormMainButton
          icon="check"
          label="保存"
          busy={isSaving}
          busyLabel="保存中..."
          testId="sim-qq-remark-save"
          onTap={() => void save()}
        />
      }
    >
      <div className={border.className} style={border.style}>
        <div className={styles.field}>
          <Icon name="person_outline" size={20} color="var(--text-secondary)" />
          <TextInput
            value={text}
            onChange={setText}
            hint="填写备注名"
            label="备注名"
            maxLength={LONGEST}
            enterKeyHint="done"
            onSubmit={() => void save()}
            readOnly={isSaving}
            autoFocus
            className={styles.input}
            testId="sim-qq-remark-input"
          />
          {text !== '' && (
            <IconButton icon="cancel" label="清空" size={18} onTap={isSaving ? undefined : () => setText('')} />
          )}
        </div>
      </div>
      <p className={styles.count}>
        {countGraphemes(text)}/{LONGEST}
      </p>
      <FormErrorBanner message={error} />
    </FormSheet>
  )
}

export const openRemarkSheet = (settings: FriendSettings) =>
  showAppSheet(({ close }) => <RemarkSheet settings={settings} onClose={close} />)
