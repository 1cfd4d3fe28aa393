import { useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useBackGuard } from '@/core/router'
import { TextButton } from '@/ui/buttons'
import { mustWaitForSending } from '@/ui/feedback'
import { FormTextField } from '@/ui/form/FormTextField'
import { AppDialog, showAppDialog } from '@/ui/sheets'
import type { AgentForm } from '../agentForm'
import { proposeCategory } from '../api'
import styles from '../sections/sections.module.css'

/** Lets the user propose a category. They can use it before it has been reviewed. */
export const openAddCategoryDialog = (form: AgentForm) =>
  showAppDialog(({ close }) => <AddCategoryDialog form={form} onClose={() => close()} />, { dismissible: 'back' })

function AddCategoryDialog({ form, onClose }: { form: AgentForm; onClose: () => void }) {
  const [name, setName] = useState('')
  const [errorText, setErrorText] = useState('')
  const [isSending, setSending] = useState(false)
  useBackGuard(() => !mustWaitForSending(isSending))
  const submit = async () => {
    const wanted = name.trim()
    if (isSending) return
    if (!wanted) return setErrorText('分类名称不能为空')
    setErrorText('')
    setSending(true)
    try {
      form.addCategory(await proposeCategory(wanted))
      onClose()
    } catch (error) {
      // the category may already exist, perhaps because of an attempt whose answer got lost
      if (await form.chooseCategory(wanted)) return onClose()
      setErrorText(apiErrorTextOr(error, '分类提交失败，请检查网络后重试'))
      setSending(false)
    }
  }
  return (
    <AppDialog
      title="新增分类"
      actions={
        <>
          <TextButton label="取消" color="var(--text-secondary)" onTap={isSending ? undefined : onClose} />
          <TextButton label="提交" busy={isSending} onTap={() => void submit()} />
        </>
      }
    >
      <div className={styles.dialog}>
        <FormTextField
          value={name}
          onChange={setName}
          hint="输入分类名称（8字以内）"
          maxLength={8}
          invalid={errorText !== ''}
          autoFocus
          enterKeyHint="done"
          onSubmit={() => void submit()}
        />
        {errorText && <p className={styles.error}>{errorText}</p>}
        <p>提交后需管理员审核；审核期间只有你能选用这个分类，通过后所有创作者可见。</p>
      </div>
    </AppDialog>
  )
}
